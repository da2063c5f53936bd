const seoul = new Intl.DateTimeFormat('en-CA', { timeZone: 'Asia/Seoul', dateStyle: 'short' })

/** The calendar day in Korea, "YYYY-MM-DD", whatever the device's zone: the day on which business is recorded. */
export const seoulDate = (time: Date) => seoul.format(time)
export const todayInSeoul = () => seoulDate(new Date())

/** "2026.03.04": the day that the text begins with, else the device's day of that moment; empty for what is no date. */
export function dottedDate(value: unknown): string {
  const text = typeof value === 'string' ? value.trim() : ''
  const day = /^(\d{4})-(\d\d)-(\d\d)/.exec(text)
  if (day) return day.slice(1).join('.')
  return dottedTime(text).slice(0, 10)
}

/** "2026-03-04T14:05:37": that moment on the device's clock; empty for what is none. */
export function localTime(value: unknown): string {
  const time = new Date(value instanceof Date ? value : String(value ?? '').replace(' ', 'T'))
  if (Number.isNaN(time.getTime())) return ''
  return new Date(time.getTime() - time.getTimezoneOffset() * 60_000).toISOString().slice(0, 19)
}
export const localMinute = (value: unknown) => localTime(value).slice(0, 'YYYY-MM-DDTHH:mm'.length)

/** "2026.03.04 14:05", the same for reading. */
export const dottedTime = (value: unknown) => localMinute(value).replaceAll('-', '.').replace('T', ' ')

const ZONED = /T.+(Z|[+-]\d\d:?\d\d)$/i
/**
 * "2026-03-04T14:05": that moment on the clock in Korea, whatever the device's zone; empty for what is none.
 * By that clock the server reads and writes texts without a zone; a bare date is its midnight.
 */
export function seoulMinute(value: unknown): string {
  let text = value instanceof Date ? value.toISOString() : String(value ?? '').replace(' ', 'T')
  if (/^\d{4}-\d\d-\d\d$/.test(text)) text += 'T00:00'
  const time = Date.parse(ZONED.test(text) ? text : `${text}+09:00`)
  return Number.isNaN(time) ? '' : new Date(time + 9 * 3_600_000).toISOString().slice(0, 16)
}

export const WEEKDAYS = ['월', '화', '수', '목', '금', '토', '일'] as const
/** For sorting by weekday; what is none comes last. */
export const weekdayOrder = (day: unknown) => {
  const at = WEEKDAYS.indexOf(day as (typeof WEEKDAYS)[number])
  return at < 0 ? WEEKDAYS.length : at
}

/** The weekday letter of a calendar day, "YYYY-MM-DD". */
export const weekdayOf = (day: string) => WEEKDAYS[(new Date(`${day}T12:00Z`).getUTCDay() + 6) % 7]!

/** The moment of "YYYY-MM-DDTHH:mm" on the clock in Korea, as servers read it; null for an empty text. */
export const seoulInstant = (minute: string) => (minute ? new Date(`${minute}+09:00`).toISOString() : null)
