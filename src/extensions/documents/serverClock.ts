import { momentOf } from '@/utils/dates'

/** Beyond this the device has slept, or somebody has set its clock. */
const DRIFT_MS = 5_000

/**
 * The server's time, counted on by a clock that doesn't follow changes of the device's date. On many devices that clock stands
 * still while they sleep: then the two have moved apart, and only the server knows what time it is.
 */
export function createServerClock(wall: () => number, monotonic: () => number) {
  let anchor: { time: number; elapsed: number } | undefined
  let gap = wall() - monotonic()
  return { sync, now, hasDrifted: () => !!anchor && Math.abs(wall() - monotonic() - gap) > DRIFT_MS }

  /** Never goes back. An answer without a time changes nothing, but then nobody knows better. */
  function sync(text: string | null | undefined) {
    const time = text ? momentOf(text) : NaN
    if (!Number.isNaN(time)) anchor = { time: anchor ? Math.max(time, now()) : time, elapsed: monotonic() }
    gap = wall() - monotonic()
  }

  function now() {
    return anchor ? anchor.time + Math.max(0, monotonic() - anchor.elapsed) : wall()
  }
}
