import { effectScope, ref } from 'vue'
import { expect, it, vi } from 'vitest'
import { REFUSED_AGAIN } from '@/composables/idempotentWrite'
import { useDialogAction } from '@/composables/useDialogAction'
import { useIdempotentWrite } from './useIdempotentWrite'

const answered = (status: number, data: unknown = {}) =>
  Object.assign(new Error(), { isAxiosError: true, response: { status, data } })
const lost = () => Object.assign(new Error('Network Error'), { isAxiosError: true })

/**
 * A dialog that hands out books. `answers` are the server's responses in order; `undefined` means success.
 */
function dialog(...answers: (Error | undefined)[]) {
  const open = ref(true)
  const sent: { count: number; request_id: string }[] = []
  const told = vi.fn()
  const tellOutdated = vi.fn()
  const write = effectScope().run(() =>
    useIdempotentWrite({
      open,
      async send(body: { count: number }) {
        sent.push(body as (typeof sent)[0])
        const answer = answers.shift()
        if (answer) throw answer
        return body.count
      },
      tellOutdated,
    }),
  )!
  const save = (count: number) => write.save({ count }, told)
  return { open, sent, told, tellOutdated, write, save }
}

it('locks the input and repeats the same request once, then leaves the decision to the user', async () => {
  const { open, sent, told, write, save } = dialog(
    lost(),
    answered(403, { detail: '권한이 없습니다.' }),
    lost(),
  )
  await save(1)
  expect([write.isLocked.value, write.labelOf('지급')]).toEqual([true, '같은 요청 다시 시도'])
  await save(2)
  expect([write.isLocked.value, write.labelOf('지급')]).toEqual([false, '지급'])
  expect(write.error.value).toMatch(/^권한이 없습니다\. 이번에도 처리 결과를 확인하지 못했습니다/)
  await save(2)
  expect(write.isLocked.value).toBe(true)
  await save(2)
  expect(sent.map(({ count }) => count)).toEqual([1, 1, 2, 2])
  expect(new Set(sent.map(({ request_id }) => request_id)).size).toBe(2)
  expect([open.value, told.mock.calls]).toEqual([false, []])
  write.afterLeave()
  expect(told).toHaveBeenCalledExactlyOnceWith(2)
})

it('unlocks the input after the server has refused the request, and returns the details of the refusal', async () => {
  const conflicts = [{ date: '2026-03-02', reason: '이미 예약됨' }]
  const { sent, write, save } = dialog(lost(), answered(409, { detail: '겹칩니다.', conflicts }))
  await save(1)
  await save(1)
  expect([write.isLocked.value, write.error.value, write.refusal.value.conflicts]).toEqual([
    false,
    `겹칩니다. ${REFUSED_AGAIN}`,
    conflicts,
  ])
  await save(2)
  expect([sent[2]!.count, sent[2]!.request_id === sent[0]!.request_id]).toEqual([2, false])
})

it('drops the request when the dialog is closed, tells the page to reload, and starts with a new key', async () => {
  const { open, sent, tellOutdated, write, save } = dialog(lost())
  await save(1)
  open.value = false
  write.afterLeave()
  expect(tellOutdated).toHaveBeenCalledOnce()
  open.value = true
  expect([write.isLocked.value, write.error.value]).toEqual([false, ''])
  await save(1)
  expect(sent[1]!.request_id).not.toBe(sent[0]!.request_id)
})

it.each([
  [true, '다시 눌러도 한 번만 처리됩니다.'],
  [false, '이미 처리되었는지 확인한 뒤 다시 시도해 주세요.'],
])(
  'says that pressing again is safe only if the server recognises repetitions (%s)',
  async (isIdempotent, says) => {
    const action = effectScope().run(() => useDialogAction(ref(true), () => {}, { isIdempotent }))!
    await action.act(
      () => Promise.reject(lost()),
      () => {},
    )
    expect(action.error.value).toContain(says)
  },
)
