const dateTime = new Intl.DateTimeFormat('ko-KR', {
  dateStyle: 'medium',
  timeStyle: 'short',
  hourCycle: 'h23',
})

/** How long ago, for the last day; before that the date and time. */
export function relativeTime(value: string | null | undefined, now = Date.now()): string {
  const time = new Date(value ?? '')
  if (Number.isNaN(time.getTime())) return '—'
  const seconds = (now - time.getTime()) / 1_000
  if (seconds < 60) return '방금'
  if (seconds < 3_600) return `${Math.floor(seconds / 60)}분 전`
  if (seconds < 86_400) return `${Math.floor(seconds / 3_600)}시간 전`
  return dateTime.format(time)
}
