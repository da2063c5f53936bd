/*
 * Checks the growing interval of `usePolling` against a fake clock.
 */
import { effectScope, shallowRef } from 'vue'
import { expect, it, vi } from 'vitest'
import { usePolling } from './usePolling'

it('loads less and less often while nothing changes, and pauses while the page is hidden', () => {
  vi.useFakeTimers()
  const shown = shallowRef({})
  const read = vi.fn()
  const scope = effectScope()
  scope.run(() => usePolling({ shown: () => shown.value, read, isDue: () => true, every: 3_000 }))
  const readsWithin = (seconds: number) => {
    read.mockClear()
    vi.advanceTimersByTime(seconds * 1_000)
    return read.mock.calls.length
  }
  // Ticks come every 3 s, but reads happen at 3, 6, 12, 24, 48 and 96 s, because the wait doubles
  // after each read.
  expect([readsWithin(12), readsWithin(60), readsWithin(60)]).toEqual([3, 2, 1])

  // A new object counts as a change and resets the wait to 3 s.
  shown.value = {}
  expect(readsWithin(3)).toBe(1)

  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  expect(readsWithin(3_600)).toBe(0)
  scope.stop()
})
