import { flushPromises } from '@vue/test-utils'
import { effectScope, nextTick, ref } from 'vue'
import { describe, expect, it } from 'vitest'
import { UNCERTAIN_SAVE } from '@/core/errors'
import { ClientError } from '@/utils/clientError'
import { useLoad } from './useLoad'
import { usePreviewedWrite } from './usePreviewedWrite'
import { useWrite } from './useWrite'

const answered = (status: number, data: unknown = {}) =>
  Object.assign(new Error('x'), { response: { status, data } })
function deferred<T>() {
  let resolve!: (value: T) => void
  let reject!: (cause: unknown) => void
  const promise = new Promise<T>((yes, no) => ([resolve, reject] = [yes, no]))
  return { promise, resolve, reject }
}

describe('useLoad', () => {
  it('shows only the answer of the key on screen', async () => {
    const key = ref<number | null>(1)
    const answers = [deferred<string>(), deferred<string>()]
    const scope = effectScope()
    const { data, loading, error, reload } = scope.run(() =>
      useLoad({ key, read: (id) => answers[id - 1]!.promise, failure: '불러오지 못했습니다.' }),
    )!
    key.value = 2
    await nextTick()
    answers[1]!.resolve('둘')
    answers[0]!.resolve('하나')
    await flushPromises()
    expect([data.value, loading.value, error.value]).toEqual(['둘', false, ''])

    answers[1] = deferred()
    void reload()
    expect([data.value, loading.value]).toEqual(['둘', true])
    answers[1].reject(new Error('Network Error'))
    await flushPromises()
    expect([data.value, loading.value, error.value]).toEqual(['둘', false, '불러오지 못했습니다.'])

    key.value = null
    await nextTick()
    expect([data.value, loading.value, error.value]).toEqual([undefined, false, ''])
    scope.stop()
  })
})

describe('useWrite', () => {
  it.each([
    ['the client itself refuses', new ClientError('사진이 너무 큽니다.'), 'refused', '사진이 너무 큽니다.'],
    [
      'the server explains',
      answered(400, { detail: '이름을 입력해 주세요.' }),
      'refused',
      '이름을 입력해 주세요.',
    ],
    ['the server says nothing', answered(403), 'forbidden', '저장하지 못했습니다.'],
    ['the record changed', answered(409, { detail: '변경되었습니다.' }), 'conflict', '변경되었습니다.'],
    ['no answer came', new Error('Network Error'), 'uncertain', UNCERTAIN_SAVE],
    ['the server broke', answered(502, { detail: 'x' }), 'uncertain', UNCERTAIN_SAVE],
  ])('tells what happened when %s', async (_, cause, problem, text) => {
    const write = effectScope().run(() => useWrite('저장하지 못했습니다.'))!
    expect(await write.run(() => Promise.reject(cause))).toBe(false)
    expect([write.problem.value, write.error.value, write.busy.value]).toEqual([problem, text, false])
  })

  it('sends once at a time and finishes only for its owner', async () => {
    const owner = ref(1)
    const write = effectScope().run(() => useWrite('x', { owner: () => owner.value }))!
    const answer = deferred<string>()
    const done: string[] = []
    const send = () =>
      write.run(
        () => answer.promise,
        (text) => done.push(text),
      )
    const [first, second] = [send(), send()]
    expect(await second).toBe(false)
    owner.value = 2
    answer.resolve('저장')
    expect([await first, done]).toEqual([false, []])
  })
})

describe('usePreviewedWrite', () => {
  it('confirms what was shown, and nothing else', async () => {
    const payload = ref({ ids: [1] })
    const sent: unknown[] = []
    let failure: unknown
    const write = effectScope().run(() =>
      usePreviewedWrite({
        payload: () => payload.value,
        ask: async ({ ids }) => ({ token: `t${ids.length}` }),
        confirm: async (body, token) => {
          sent.push([body.ids, token])
          if (failure) throw failure
        },
        failure: '발송하지 못했습니다.',
      }),
    )!
    await write.ask()
    payload.value = { ids: [1, 2] }
    expect([write.preview.value, await write.confirm()]).toEqual([undefined, false])

    await write.ask()
    failure = new Error('Network Error')
    await write.confirm()
    expect([write.preview.value, write.problem.value]).toEqual([{ token: 't2' }, 'uncertain'])
    failure = answered(409)
    await write.confirm()
    expect([write.preview.value, write.problem.value]).toEqual([undefined, 'conflict'])

    failure = undefined
    await write.ask()
    expect([write.error.value, await write.confirm(), write.preview.value]).toEqual(['', true, undefined])
    expect(sent).toEqual(Array(3).fill([[1, 2], 't2']))
  })
})
