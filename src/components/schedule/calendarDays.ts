import type { ScheduleEvent, ScheduleVisibility } from '@/api/schedule'
import { NO_COLOR } from '@/utils/namedColors'
import { dayOf, daysLater, seoulMinute } from '@/utils/dates'
import { parsePickerValue } from '@/utils/pickerValue'

const DAY = 'YYYY-MM-DD'.length
const CELLS = 6 * 7
const MOST_DOTS = 3

const textOf = (time: number) => new Date(time).toISOString().slice(0, DAY)
/** Returns the first day of the month that lies `months` after the month of `day`. */
export function monthStart(day: string, months = 0) {
  const [year, month] = day.split('-').map(Number) as [number, number]
  return textOf(Date.UTC(year, month - 1 + months, 1))
}
export const monthEnd = (day: string) => daysLater(monthStart(day, 1), -1)
export const monthTitle = (day: string) => `${Number(day.slice(0, 4))}년 ${Number(day.slice(5, 7))}월`

/** Returns the text if it is an existing date. */
export const existingDay = (text: unknown) =>
  typeof text === 'string' && text.length === DAY && parsePickerValue(text, 'date') ? text : undefined

/** An event with all fields set, and its times in Korean time. */
export interface CalendarEvent extends ScheduleEvent {
  content: string
  /** "YYYY-MM-DDTHH:mm"; empty if invalid. */
  start: string
  /** Empty if the event has no duration. */
  end: string
  allDay: boolean
  color: string
  visibility: ScheduleVisibility
  /** Set for a family's own reservation: the lesson and date under which it can be changed. */
  booked?: { lesson: number; date: string }
}
export const calendarEvent = (event: ScheduleEvent, isMember: boolean): CalendarEvent => ({
  ...event,
  content: event.description || event.content || '',
  start: seoulMinute(event.start),
  end: seoulMinute(event.end),
  allDay: Boolean(event.all_day ?? event.allDay),
  color: event.color || NO_COLOR,
  visibility: event.visibility || (isMember ? 'public' : 'private'),
})

export const clockOf = (minute: string) => minute.slice(DAY + 1)

/** Returns six weeks from Monday on that contain the month of `day`. */
export function monthDays(day: string) {
  const first = monthStart(day)
  const monday = daysLater(first, -((new Date(first).getUTCDay() + 6) % 7))
  return Array.from({ length: CELLS }, (_, index) => daysLater(monday, index))
}

/** Returns the events of each day. A longer event is listed on all its days. */
export function eventsByDay(days: readonly string[], events: readonly CalendarEvent[]) {
  const byDay = new Map(days.map((day) => [day, [] as CalendarEvent[]]))
  for (const event of events) {
    const last = lastDay(event)
    const begin = dayOf(event.start) < days[0]! ? days[0]! : dayOf(event.start)
    for (let day = begin; day <= last && byDay.has(day); day = daysLater(day, 1)) byDay.get(day)!.push(event)
  }
  return byDay
}

/**
 * Returns an event's last day. An event that ends at midnight doesn't count for the day that begins then; the
 * end day of an all-day event is included.
 */
function lastDay({ start, end, allDay }: CalendarEvent) {
  const lastsUntilMidnight = !allDay && clockOf(start) !== '00:00' && clockOf(end) === '00:00'
  return lastsUntilMidnight ? daysLater(dayOf(end), -1) : dayOf(end || start)
}

/** Returns the colours of a day's first events, and the number of the others. */
export const dayMarks = (events: readonly CalendarEvent[] = []) => ({
  colors: events.slice(0, MOST_DOTS).map(({ color }) => color),
  more: Math.max(0, events.length - MOST_DOTS),
})

const LEAST_SWIPE = 48
export interface Point {
  clientX: number
  clientY: number
}
/** Returns by how many months a swipe between two points changes the calendar. */
export function swipedMonths(from: Point, to: Point) {
  const [x, y] = [to.clientX - from.clientX, to.clientY - from.clientY]
  if (Math.abs(x) < LEAST_SWIPE || Math.abs(y) > Math.abs(x)) return 0
  return x < 0 ? 1 : -1
}

/** Returns "2026-03-04 10:00 ~ 2026-03-04 11:00", or only the dates of an all-day event. */
export function periodText({ start, end, allDay }: CalendarEvent) {
  const text = (minute: string) => (allDay ? dayOf(minute) : minute.replace('T', ' '))
  return [start, end].filter(Boolean).map(text).join(' ~ ') + (allDay ? ' · 하루 종일' : '')
}
