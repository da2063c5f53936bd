import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope, nextTick, ref, shallowRef } from 'vue'
import type { FormRequest } from './records'
import { effectiveRequestStatus, requestActionLabel } from './requestStatus'
import { createServerClock } from './serverClock'
import { useRequestExpiryClock } from './useRequestExpiryClock'

const START = Date.parse('2026-03-04T00:00:00Z')
const MINUTE = 60_000
const at = (minutes: number) => new Date(START + minutes * MINUTE).toISOString()
const request = (minutes: number, more: Partial<FormRequest> = {}) =>
  ({ status: 'waiting', expires_at: at(minutes), ...more }) as FormRequest

it("continues from the server's time without going back, and detects that the device was asleep", () => {
  let [wall, elapsed] = [START + 60 * MINUTE, 500]
  const clock = createServerClock(
    () => wall,
    () => elapsed,
  )
  expect(clock.now()).toBe(wall)
  clock.sync(at(0))
  elapsed += MINUTE
  // The device's clock is set back.
  wall -= 90 * MINUTE
  expect(clock.now()).toBe(START + MINUTE)
  expect(clock.hasDrifted()).toBe(true)
  clock.sync(at(-5))
  expect(clock.now()).toBe(START + MINUTE)
  expect(clock.hasDrifted()).toBe(false)
  // The device sleeps for ten hours: only its clock goes on.
  wall += 600 * MINUTE
  expect(clock.hasDrifted()).toBe(true)
  clock.sync(undefined)
  expect(clock.hasDrifted()).toBe(false)
  clock.sync('bald')
  expect(clock.now()).toBe(START + MINUTE)
})

it.each([
  [request(1), '링크 전달'],
  [request(0), '내역 보기'],
  [request(0, { status: 'submitted' }), '내용 검토'],
  [request(1, { status: 'revision_requested' }), '링크 전달'],
  [request(1, { status: 'cancelled' }), '내역 보기'],
])('offers the next possible action', (row, label) =>
  expect(requestActionLabel(row, START, { request: true, review: true })).toBe(label),
)

const rows = shallowRef<FormRequest[]>([])
const loading = ref(false)
const reload = vi.fn()
beforeEach(() => {
  vi.useFakeTimers({ now: START, toFake: ['Date', 'performance', 'setTimeout', 'clearTimeout'] })
  rows.value = []
  loading.value = false
  reload.mockClear()
})
function start() {
  const scope = effectScope()
  const clock = scope.run(() => useRequestExpiryClock({ rows, loading, reload }))!
  return { clock, stop: () => scope.stop() }
}

it('marks a request as expired at its deadline, even beyond the longest timer', async () => {
  const { clock, stop } = start()
  clock.receiveList({ server_time: at(0) })
  rows.value = [request(30), request(40 * 24 * 60)]
  await nextTick()
  const states = () => rows.value.map((row) => effectiveRequestStatus(row, clock.now.value))
  vi.advanceTimersByTime(30 * MINUTE)
  expect(states()).toEqual(['waiting', 'waiting'])
  vi.advanceTimersByTime(10)
  expect(states()).toEqual(['expired', 'waiting'])
  vi.advanceTimersByTime(40 * 24 * 60 * MINUTE)
  expect(states()).toEqual(['expired', 'expired'])
  expect(vi.getTimerCount()).toBe(0)
  stop()
})

it('reloads the list when other requests have expired, but not during another load', async () => {
  const { clock, stop } = start()
  clock.receiveList({ server_time: at(0), next_expiry: at(5) })
  loading.value = true
  await nextTick()
  vi.advanceTimersByTime(6 * MINUTE)
  expect(reload).not.toHaveBeenCalled()
  loading.value = false
  await nextTick()
  expect(reload).toHaveBeenCalledOnce()
  stop()
  clock.receiveList({ next_expiry: at(9) })
  expect(vi.getTimerCount()).toBe(0)
})

it('asks the server for the time once after the device was asleep, whatever it answers', async () => {
  const { clock, stop } = start()
  clock.receiveList({ server_time: at(0) })
  vi.setSystemTime(START + 600 * MINUTE)
  window.dispatchEvent(new Event('focus'))
  window.dispatchEvent(new Event('focus'))
  expect(reload).toHaveBeenCalledOnce()
  expect(clock.hasDrifted()).toBe(true)
  clock.receiveList({})
  window.dispatchEvent(new Event('focus'))
  expect(reload).toHaveBeenCalledOnce()
  stop()
})
