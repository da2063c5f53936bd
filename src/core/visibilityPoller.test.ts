/*
 * Drives the poller with a bare event target as its page and a task whose promises the tests
 * settle by hand. Each call of the task lands in `runs` with its signal, so a test can answer,
 * fail or inspect one run at a time, while `values` collects what the poller passed on.
 */
import { expect, it, vi } from 'vitest'
import { visibilityPoller } from './visibilityPoller'

function setUp() {
  const page = Object.assign(new EventTarget(), { visibilityState: 'visible' })
  const runs: { signal: AbortSignal; answer: (value: string) => void; fail: (error: Error) => void }[] = []
  const values: string[] = []
  const poller = visibilityPoller<string>({
    task: (signal) => new Promise((answer, fail) => runs.push({ signal, answer, fail })),
    onValue: (value) => values.push(value),
    interval: 1_000,
    page: page as unknown as Document,
  })
  // The state has to change before the event, because the poller's listener reads
  // `visibilityState` when it is called.
  const show = (visibilityState: string) => {
    page.visibilityState = visibilityState
    page.dispatchEvent(new Event('visibilitychange'))
  }
  return { poller, runs, values, show }
}

it('repeats after a success and after a failure, but not while hidden', async () => {
  vi.useFakeTimers()
  const { poller, runs, values, show } = setUp()
  poller.start()
  runs[0]!.answer('one')
  await vi.advanceTimersByTimeAsync(1_000)
  runs[1]!.fail(new Error('offline'))
  await vi.advanceTimersByTimeAsync(1_000)
  expect([runs.length, values]).toEqual([3, ['one']])
  show('hidden')
  await vi.advanceTimersByTimeAsync(5_000)
  // Hiding the page aborted the third run, and an aborted run sets no timer, so the count stays at
  // 3.
  expect([runs.length, runs[2]!.signal.aborted]).toEqual([3, true])
  show('visible')
  expect(runs).toHaveLength(4)
  poller.stop()
  expect(runs[3]!.signal.aborted).toBe(true)
})

it('drops the response of a run that a refresh has replaced', async () => {
  const { poller, runs, values } = setUp()
  poller.start()
  poller.refresh()
  // This answer arrives after `refresh` has put a new controller in place, so the first run no
  // longer owns the poller.
  runs[0]!.answer('old')
  runs[1]!.answer('new')
  await vi.waitFor(() => expect(values).toEqual(['new']))
  poller.stop()
})
