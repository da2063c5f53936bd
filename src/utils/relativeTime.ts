import { briefTime, timestampOf } from './dates'

/** Returns how long ago a time was or, after a day, its date and time in Korea. */
export function relativeTime(value: string | null | undefined, now = Date.now()): string {
  const time = timestampOf(value)
  if (Number.isNaN(time)) return '—'
  const seconds = (now - time) / 1_000
  if (seconds < 60) return '방금'
  if (seconds < 3_600) return `${Math.floor(seconds / 60)}분 전`
  if (seconds < 86_400) return `${Math.floor(seconds / 3_600)}시간 전`
  return briefTime(value)
}
