import { timestampOf } from '@/utils/dates'

/** If the clocks differ by more than this, the device was asleep or its time was changed. */
const DRIFT_MS = 5_000

/**
 * Calculates the server's time with a clock that ignores changes of the device's time. On many devices that
 * clock stops during sleep: `hasDrifted` then returns `true`, and the server must be asked for the time.
 */
export function createServerClock(wall: () => number, monotonic: () => number) {
  let anchor: { time: number; elapsed: number } | undefined
  let gap = wall() - monotonic()
  return { sync, now, hasDrifted: () => !!anchor && Math.abs(wall() - monotonic() - gap) > DRIFT_MS }

  /** Sets the clock to the time in a response, but never back. A response without a time only resets the drift. */
  function sync(text: string | null | undefined) {
    const time = text ? timestampOf(text) : NaN
    if (!Number.isNaN(time)) anchor = { time: anchor ? Math.max(time, now()) : time, elapsed: monotonic() }
    gap = wall() - monotonic()
  }

  function now() {
    return anchor ? anchor.time + Math.max(0, monotonic() - anchor.elapsed) : wall()
  }
}
