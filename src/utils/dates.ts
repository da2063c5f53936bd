/** Time zone of the centres and of the server's times, whatever the device's zone is. */
export const KOREA = 'Asia/Seoul'

/** The calendar day in Korea, "YYYY-MM-DD": the day on which business is recorded. */
export const seoulDate = (time: Date) => seoulTime(time).slice(0, 'YYYY-MM-DD'.length)
export const todayInSeoul = () => seoulDate(new Date())

const ZONED = /T.+(Z|[+-]\d\d:?\d\d)$/i
/** Returns the time of a value in milliseconds, or NaN if it is invalid. A date without a time counts as midnight in Korea. */
export function timestampOf(value: unknown): number {
  if (value instanceof Date) return value.getTime()
  let text = String(value ?? '')
    .trim()
    .replace(' ', 'T')
  if (/^\d{4}-\d\d-\d\d$/.test(text)) text += 'T00:00'
  return Date.parse(ZONED.test(text) ? text : `${text}+09:00`)
}

/** Returns the time in Korea, "2026-03-04T14:05:37", or '' for an invalid value. */
export function seoulTime(value: unknown): string {
  const time = timestampOf(value)
  return Number.isNaN(time) ? '' : new Date(time + 9 * 3_600_000).toISOString().slice(0, 19)
}
export const seoulMinute = (value: unknown) => seoulTime(value).slice(0, 'YYYY-MM-DDTHH:mm'.length)

/** Returns the time in Korea for display: "2026.03.04 14:05". */
export const dottedTime = (value: unknown) => seoulMinute(value).replaceAll('-', '.').replace('T', ' ')

/**
 * Returns "2026.03.04": the date at the start of a text, or the date in Korea of a time value. Returns '' for an invalid value.
 */
export function dottedDate(value: unknown): string {
  const text = typeof value === 'string' ? value.trim() : ''
  // Accepts the formats of people and spreadsheets, too: "2026/3/4".
  const day = /^(\d{4})[-./](\d\d?)[-./](\d\d?)(?!\d)/.exec(text)
  if (!day) return dottedTime(text).slice(0, 10)
  return day
    .slice(1)
    .map((part) => part.padStart(2, '0'))
    .join('.')
}

/** Returns the time in Korea for display: "2026. 03. 04. 14:05", or '' for an invalid value. */
export const writtenTime = (value: unknown) => seoulMinute(value).replaceAll('-', '. ').replace('T', '. ')
/** Like `writtenTime`, without leading zeros: "2026. 3. 4. 14:05". */
export const briefTime = (value: unknown) => writtenTime(value).replaceAll(/ 0(?=\d\.)/g, ' ')
/** Returns only the date, without leading zeros: "2026. 3. 4.". */
export const writtenDate = (value: unknown) => briefTime(value).slice(0, -' 14:05'.length)

/** Returns the date that a record's text begins with, "2026-03-04", or '' without one. */
export const dayOf = (value: unknown) => String(value ?? '').slice(0, 'YYYY-MM-DD'.length)

export const WEEKDAYS = ['월', '화', '수', '목', '금', '토', '일'] as const
/** Returns a weekday's position for sorting. Invalid values come last. */
export const weekdayOrder = (day: unknown) => {
  const at = WEEKDAYS.indexOf(day as (typeof WEEKDAYS)[number])
  return at < 0 ? WEEKDAYS.length : at
}
export const inWeekOrder = (days: readonly string[]) =>
  days.toSorted((a, b) => weekdayOrder(a) - weekdayOrder(b))

/** The weekday letter of a calendar day, "YYYY-MM-DD". */
export const weekdayOf = (day: string) => WEEKDAYS[(new Date(`${day}T12:00Z`).getUTCDay() + 6) % 7]!

/**
 * Returns the number of calendar days between two dates, or `undefined` if one is invalid. Their times don't
 * matter.
 */
export function daysBetween(from: unknown, to: unknown): number | undefined {
  const days = (dayTime(to) - dayTime(from)) / 86_400_000
  return Number.isNaN(days) ? undefined : days
}
const dayTime = (value: unknown) => Date.parse(`${dayOf(value)}T00:00Z`)

/** Returns the calendar day `days` after another one, or before it if `days` is negative. */
export const daysLater = (day: string, days: number) =>
  new Date(Date.parse(day) + days * 86_400_000).toISOString().slice(0, 'YYYY-MM-DD'.length)
export const comingDays = (first: string, count: number) =>
  Array.from({ length: count }, (_, at) => daysLater(first, at))

/** Converts "YYYY-MM-DDTHH:mm" in Korean time to an ISO string for the server. Returns `null` for an empty text. */
export const seoulInstant = (minute: string) => (minute ? new Date(`${minute}+09:00`).toISOString() : null)
