/** By whose clock a centre works and the server writes times, whatever the device's zone. */
export const KOREA = 'Asia/Seoul'

/** The calendar day in Korea, "YYYY-MM-DD": the day on which business is recorded. */
export const seoulDate = (time: Date) => seoulTime(time).slice(0, 'YYYY-MM-DD'.length)
export const todayInSeoul = () => seoulDate(new Date())

const ZONED = /T.+(Z|[+-]\d\d:?\d\d)$/i
/** The moment that a text names, in milliseconds; a bare date is its midnight in Korea. NaN for what is none. */
export function momentOf(value: unknown): number {
  if (value instanceof Date) return value.getTime()
  let text = String(value ?? '')
    .trim()
    .replace(' ', 'T')
  if (/^\d{4}-\d\d-\d\d$/.test(text)) text += 'T00:00'
  return Date.parse(ZONED.test(text) ? text : `${text}+09:00`)
}

/** "2026-03-04T14:05:37": that moment on the clock in Korea; empty for what is none. */
export function seoulTime(value: unknown): string {
  const time = momentOf(value)
  return Number.isNaN(time) ? '' : new Date(time + 9 * 3_600_000).toISOString().slice(0, 19)
}
export const seoulMinute = (value: unknown) => seoulTime(value).slice(0, 'YYYY-MM-DDTHH:mm'.length)

/** "2026.03.04 14:05", the same for reading. */
export const dottedTime = (value: unknown) => seoulMinute(value).replaceAll('-', '.').replace('T', ' ')

/** "2026.03.04": the day that the text begins with, else the day of that moment; empty for what is no date. */
export function dottedDate(value: unknown): string {
  const text = typeof value === 'string' ? value.trim() : ''
  // Also as people and spreadsheets write it: "2026/3/4".
  const day = /^(\d{4})[-./](\d\d?)[-./](\d\d?)(?!\d)/.exec(text)
  if (!day) return dottedTime(text).slice(0, 10)
  return day
    .slice(1)
    .map((part) => part.padStart(2, '0'))
    .join('.')
}

/** "2026. 03. 04. 14:05": when something was written or takes place; empty for what is no time. */
export const writtenTime = (value: unknown) => seoulMinute(value).replaceAll('-', '. ').replace('T', '. ')
/** "2026. 3. 4. 14:05", the same shorter. */
export const briefTime = (value: unknown) => writtenTime(value).replaceAll(/ 0(?=\d\.)/g, ' ')
/** "2026. 3. 4.": the day of that moment. */
export const writtenDate = (value: unknown) => briefTime(value).slice(0, -' 14:05'.length)

/** "2026-03-04": the day that a record's text begins with; empty without one. */
export const dayOf = (value: unknown) => String(value ?? '').slice(0, 'YYYY-MM-DD'.length)

export const WEEKDAYS = ['월', '화', '수', '목', '금', '토', '일'] as const
/** For sorting by weekday; what is none comes last. */
export const weekdayOrder = (day: unknown) => {
  const at = WEEKDAYS.indexOf(day as (typeof WEEKDAYS)[number])
  return at < 0 ? WEEKDAYS.length : at
}
export const inWeekOrder = (days: readonly string[]) =>
  days.toSorted((a, b) => weekdayOrder(a) - weekdayOrder(b))

/** The weekday letter of a calendar day, "YYYY-MM-DD". */
export const weekdayOf = (day: string) => WEEKDAYS[(new Date(`${day}T12:00Z`).getUTCDay() + 6) % 7]!

/** Calendar days from one date to another, by their first ten characters; undefined when one is no date. */
export function daysBetween(from: unknown, to: unknown): number | undefined {
  const days = (dayTime(to) - dayTime(from)) / 86_400_000
  return Number.isNaN(days) ? undefined : days
}
const dayTime = (value: unknown) => Date.parse(`${dayOf(value)}T00:00Z`)

/** The calendar day so many days after another, or before it. */
export const daysLater = (day: string, days: number) =>
  new Date(Date.parse(day) + days * 86_400_000).toISOString().slice(0, 'YYYY-MM-DD'.length)
export const comingDays = (first: string, count: number) =>
  Array.from({ length: count }, (_, at) => daysLater(first, at))

/** The moment of "YYYY-MM-DDTHH:mm" on the clock in Korea, as servers read it; null for an empty text. */
export const seoulInstant = (minute: string) => (minute ? new Date(`${minute}+09:00`).toISOString() : null)
