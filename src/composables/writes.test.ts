/*
 * Checks the composables for loading, writing, confirming a previewed write and removing entries,
 * mostly by the state they expose and the calls they make. Composables that need only reactivity
 * run in a bare effect scope; tests that look at notices or press dialog buttons mount an app
 * first. Promises settled by hand decide the order of events, so a test can look at the state
 * while a request is under way. Failures are plain objects in the shape of an HTTP error, or
 * errors without a response where no answer arrived.
 */
import { useToast } from '@nuxt/ui/composables'
import { flushPromises } from '@vue/test-utils'
import { effectScope, nextTick, ref } from 'vue'
import { describe, expect, it, vi } from 'vitest'
import { NOT_DELETED, UNCERTAIN_SAVE } from '@/core/errors'
import { openQuestions } from '@/core/overlay/ask'
import { useNotifications } from '@/core/overlay/notifications'
import { pauseSession, sessionPause } from '@/core/session/sessionPause'
import { ClientError } from '@/utils/clientError'
import { mountApp } from '../../tests/mountApp'
import { press, says } from '../../tests/page'
import { useLoad } from './useLoad'
import { usePreviewedWrite } from './usePreviewedWrite'
import { useRemoval } from './useRemoval'
import { isLeadingOn, useWrite } from './useWrite'

/**
 * A failure with a `response` counts as answered by the server. Tests use a plain `new
 * Error('Network Error')` for the opposite case, where nobody knows what the server did.
 */
const answered = (status: number, data: unknown = {}) =>
  Object.assign(new Error('x'), { response: { status, data } })
/**
 * The executor of a promise runs synchronously, so both functions are assigned before they are
 * returned; the `!` only tells the compiler so.
 */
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
    // The key changes while the first answer is pending. The tick lets the second read start; then
    // the answers arrive in reverse order, and the late '하나' must not replace '둘'.
    key.value = 2
    await nextTick()
    answers[1]!.resolve('둘')
    answers[0]!.resolve('하나')
    await flushPromises()
    expect([data.value, loading.value, error.value]).toEqual(['둘', false, ''])

    // A reload keeps the old data on screen, both while it runs and after it has failed; only the
    // error is added.
    answers[1] = deferred()
    void reload()
    expect([data.value, loading.value]).toEqual(['둘', true])
    answers[1].reject(new Error('Network Error'))
    await flushPromises()
    expect([data.value, loading.value, error.value]).toEqual(['둘', false, '불러오지 못했습니다.'])

    // Data set by hand during a reload, for example after saving, is newer than the answer under
    // way. That answer is dropped, but `loading` must still end.
    answers[1] = deferred()
    void reload()
    data.value = '저장한 둘'
    answers[1].resolve('둘')
    await flushPromises()
    expect([data.value, loading.value]).toEqual(['저장한 둘', false])

    // Without a key there is nothing to show, so data and error are cleared and no read starts.
    key.value = null
    await nextTick()
    expect([data.value, loading.value, error.value]).toEqual([undefined, false, ''])
    scope.stop()
  })
})

// The first two rows carry the same reason from the server: by default the screen's sentence hides
// it, and `showsServerReason` lets it through. A `ClientError` needs no such option.
it.each([
  ['the screen’s own sentence', answered(500, { detail: '권한이 없습니다.' }), {}, '불러오지 못했습니다.'],
  [
    'the reason where it helps',
    answered(403, { detail: '권한이 없습니다.' }),
    { showsServerReason: true },
    '권한이 없습니다. 센터 관리자에게 권한을 요청해 주세요.',
  ],
  [
    'the client’s own reason',
    new ClientError('기관을 먼저 선택해 주세요.'),
    {},
    '기관을 먼저 선택해 주세요.',
  ],
])('reports a failed load with %s', async (_, cause, rule, text) => {
  const read = () => Promise.reject(cause)
  const { error } = effectScope().run(() =>
    useLoad({ key: 1, read, failure: '불러오지 못했습니다.', ...rule }),
  )!
  await flushPromises()
  expect(error.value).toBe(text)
})

it('passes several values as a list, and loads again only when they change', async () => {
  const [lesson, day, others] = [ref<number | null>(7), ref('월'), ref(0)]
  const asked: unknown[] = []
  effectScope().run(() =>
    useLoad({
      // The comma reads `others` just to make the getter depend on it. Each evaluation returns a
      // new array, so the values have to be compared one by one; a null lesson makes the whole key
      // null.
      key: () => (others.value, lesson.value && [lesson.value, day.value]),
      read: async ([id, weekday]) => asked.push([id, weekday]),
      failure: 'x',
    }),
  )
  // This evaluates the key again with the same content, [7, '월'], and must not cause a second
  // read.
  others.value++
  await nextTick()
  day.value = '화'
  await nextTick()
  lesson.value = null
  await nextTick()
  expect(asked).toEqual([
    [7, '월'],
    [7, '화'],
  ])
})

it('loads for a dialog at every opening, and keeps the data while it closes', async () => {
  const [open, id] = [ref(false), ref(1)]
  let answers = 0
  const { data } = effectScope().run(() =>
    useLoad({ open, key: id, read: async (key) => `${key}:${++answers}`, failure: 'x' }),
  )!
  const shown = []
  // The data reads key:count. The first opening gives '1:1', closing keeps it, and the second
  // opening reads again for the same key and gives '1:2'.
  for (const change of [() => (open.value = true), () => (open.value = false), () => (open.value = true)]) {
    change()
    await flushPromises()
    shown.push(data.value)
  }
  // A different key while the dialog is closed empties the data without a read, so the next
  // opening can't begin with the record of key 1.
  open.value = false
  id.value = 2
  await flushPromises()
  expect([...shown, data.value]).toEqual(['1:1', '1:1', '1:2', undefined])
})

describe('useWrite', () => {
  // The last two rows are uncertain: without an answer, or after a 502, the write may have been
  // carried out. The 502 even has a detail, yet the message for uncertain writes wins. A 403
  // without a reason falls back to the screen's sentence.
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
    // Both calls happen in the same tick. `run` sets `busy` before it first waits, so the second
    // call is turned away without sending.
    const [first, second] = [send(), send()]
    expect(await second).toBe(false)
    // The write itself succeeds, but it now belongs to another record: `run` returns false and
    // `done` isn't called.
    owner.value = 2
    answer.resolve('저장')
    expect([await first, done]).toEqual([false, []])
  })

  it('stays busy until `done` has ended, and counts as saved even if that fails', async () => {
    const write = effectScope().run(() => useWrite('x'))!
    const page = deferred<void>()
    const send = vi.fn(async () => '저장')
    const saved = write.run(send, () => page.promise)
    await flushPromises()
    // The elements are evaluated in order, so both flags are read while `done` still waits for the
    // page. The extra `run` returns false, and `send` has been called just once at the end.
    expect([write.busy.value, isLeadingOn(), await write.run(send)]).toEqual([true, true, false])
    // A failure of `done` comes after the save. It is logged rather than shown, the result stays
    // true and both flags are released.
    page.reject(new Error('Importing a module script failed.'))
    expect([await saved, write.busy.value, write.error.value, isLeadingOn()]).toEqual([
      true,
      false,
      '',
      false,
    ])
    expect(send).toHaveBeenCalledOnce()
  })

  it('removes the notice of an earlier failure after success', async () => {
    await mountApp({ render: () => null })
    const notify = useNotifications()
    const { toasts } = useToast()
    const write = effectScope().run(() => useWrite('x', { tell: (text) => notify.error(text) }))!
    // This notice doesn't come from the write under test, so it has to survive the write's
    // success.
    notify.error('사진을 저장하지 못했습니다.')
    await write.run(() => Promise.reject(answered(400, { detail: '이름이 너무 깁니다.' })))
    // Counts only open toasts, since a withdrawn one may still be in the list while it closes.
    // Sorting makes the order irrelevant.
    const standing = () => toasts.value.flatMap(({ open, description }) => (open ? [description] : [])).sort()
    await vi.waitFor(() => expect(standing()).toEqual(['사진을 저장하지 못했습니다.', '이름이 너무 깁니다.']))
    await write.run(async () => '저장')
    expect(standing()).toEqual(['사진을 저장하지 못했습니다.'])
  })

  it('reports the result once the covered page is visible again, or never if the session is given up', async () => {
    const write = effectScope().run(() => useWrite('x'))!
    const done = vi.fn()
    // The server has already answered, but the outcome is held back while the page is covered:
    // `busy` stays true and `done` waits for `goOn`.
    pauseSession('1')
    const saved = write.run(() => Promise.resolve('저장'), done)
    await flushPromises()
    expect([write.busy.value, done.mock.calls]).toEqual([true, []])
    sessionPause.value!.goOn({ access: '' })
    expect([await saved, done.mock.calls]).toEqual([true, [['저장']]])

    // If the session is given up instead, the refusal is not reported: `run` returns false and the
    // error stays as empty as `reset` left it.
    pauseSession('1')
    const refused = write.run(() => Promise.reject(answered(400)), done)
    await flushPromises()
    sessionPause.value!.giveUp()
    expect([await refused, write.error.value]).toEqual([false, ''])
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
        // The token shows which payload was previewed: one id gives 't1', two give 't2'.
        ask: async ({ ids }) => ({ token: `t${ids.length}` }),
        confirm: async (body, token) => {
          // Recorded before the failure is thrown, so that refused and lost attempts count as
          // well.
          sent.push([body.ids, token])
          if (failure) throw failure
        },
        failure: '발송하지 못했습니다.',
      }),
    )!
    await write.ask()
    // A changed payload voids the preview at once. Confirming then sends nothing, which is why
    // 't1' is missing from `sent`.
    payload.value = { ids: [1, 2] }
    expect([write.preview.value, await write.confirm()]).toEqual([undefined, false])

    await write.ask()
    // After a lost answer the preview stays, so the same content can be confirmed again with the
    // same token. A conflict discards it, and the user has to ask anew.
    failure = new Error('Network Error')
    await write.confirm()
    expect([write.preview.value, write.problem.value]).toEqual([{ token: 't2' }, 'uncertain'])
    failure = answered(409)
    await write.confirm()
    expect([write.preview.value, write.problem.value]).toEqual([undefined, 'conflict'])

    failure = undefined
    await write.ask()
    expect([write.error.value, await write.confirm(), write.preview.value]).toEqual(['', true, undefined])
    // Three confirmations were sent: the lost one, the refused one and the successful one.
    expect(sent).toEqual(Array(3).fill([[1, 2], 't2']))
  })
})

describe('useRemoval', () => {
  it.each([
    ['removed', undefined, '삭제 완료'],
    ['refused', answered(400, { detail: '수강 중입니다.' }), '수강 중입니다.'],
    ['gone already', answered(404, { detail: 'Not found.' }), NOT_DELETED],
    ['lost', new Error('Network Error'), NOT_DELETED],
  ])(
    'asks first, sends once, reports that the entry was %s and loads the list again',
    async (_, failure, text) => {
      // Left pending so that a second removal can be tried while the first is being sent.
      const answer = deferred<void>()
      const [write, reload] = [vi.fn(() => answer.promise), vi.fn()]
      let removal!: ReturnType<typeof useRemoval>
      // `useRemoval` is called within a component's setup; the comma expression then returns a
      // render function that draws nothing.
      await mountApp({ setup: () => ((removal = useRemoval({ reload })), () => null) })

      const declined = removal.remove('우산', write)
      await press('취소')
      expect([await declined, write.mock.calls.length]).toEqual([false, 0])

      const first = removal.remove({ name: '우산', along: '보관 기록도 없어집니다.' }, write)
      await says('우산 보관 기록도 없어집니다. 정말 삭제할까요?')
      await press('삭제')
      // During a running removal a further one is turned away before its question opens.
      expect([await removal.remove('우산', write), openQuestions.size]).toEqual([false, 0])
      if (failure) answer.reject(failure)
      else answer.resolve()
      // The list is loaded again after failures too, because the entry may be gone, as with a 404
      // or a lost answer. Only a real success returns true.
      expect([await first, write.mock.calls.length, reload.mock.calls.length]).toEqual([!failure, 1, 1])
      await vi.waitFor(() => expect(document.body.textContent).toContain(text))
    },
  )
})
