import { daysLater, WEEKDAYS, weekdayOf } from '@/utils/dates'
import type { BookingEntry, SpaceFacility } from './records'

/** The end of a day, in minutes. */
export const MIDNIGHT = 1440

/** Formats minutes from midnight: 545 is "09:05", 1440 is "24:00". */
export const formatMinutes = (minutes: number) =>
  [Math.floor(minutes / 60), minutes % 60].map((part) => String(part).padStart(2, '0')).join(':')

/** Returns the minutes from midnight; `NaN` if the text isn't a time. */
export function parseMinutes(text: string) {
  const [, hours, minutes] = /^(\d\d):(\d\d)$/.exec(text) ?? []
  return Number(hours) * 60 + Number(minutes)
}

/** Returns the weekday; Monday is 0. */
export const weekdayIndex = (date: string) => WEEKDAYS.indexOf(weekdayOf(date))

/** Whether two ranges overlap. Ranges that only touch don't. */
export const rangesOverlap = (start: number, end: number, otherStart: number, otherEnd: number) =>
  start < otherEnd && otherStart < end

const USUAL_DAYS = 30
/**
 * Returns the period of the booking list. Without dates, it is the next 30 days from today. If only one date is given, the other
 * one is added, so that the period isn't empty.
 */
export function historyPeriod({ start, end }: { start?: string; end?: string }, today: string) {
  const from = start || (end && end < today ? daysLater(end, -USUAL_DAYS) : today)
  const month = daysLater(today, USUAL_DAYS)
  return { start: from, end: end || (from > month ? daysLater(from, USUAL_DAYS) : month) }
}

/** Splits the centre's current time, as returned by the server, into date, minute and seconds. */
export const clockOf = (now: string) => ({
  today: now.slice(0, 10),
  minute: parseMinutes(now.slice(11, 16)),
  seconds: Number(now.slice(17, 19)) || 0,
})

type Taken = Pick<BookingEntry, 'facility_id' | 'date' | 'start' | 'occupied_end' | 'cancelled'>
const takenOn = (facility: SpaceFacility, date: string, entries: readonly Taken[]) =>
  entries.filter((entry) => !entry.cancelled && entry.facility_id === facility.id && entry.date === date)
const isFree = (taken: readonly Taken[], start: number, end: number) =>
  !taken.some((entry) => rangesOverlap(start, end, entry.start, entry.occupied_end))

/** Returns the possible start times: the shortest booking and the time for cleaning must fit. */
export function freeSlotStarts(
  facility: SpaceFacility,
  date: string,
  entries: readonly Taken[],
  now: string,
): number[] {
  const open = facility.hours[weekdayIndex(date)]
  const { step, buffer, active } = facility
  const { today, minute, seconds } = clockOf(now)
  if (!active || !open || !now || !date || date < today || !(step > 0)) return []
  // A minute that has already begun can't be booked.
  const earliest = date === today ? minute + (seconds > 0 ? 1 : 0) : 0
  const taken = takenOn(facility, date, entries)
  const starts = []
  for (let start = open[0]; start + step + buffer <= open[1]; start += step)
    if (start >= earliest && isFree(taken, start, start + step + buffer)) starts.push(start)
  return starts
}

/** Returns the possible end times for a booking that begins at `start`. `entries` must not include the booking itself. */
export function bookingEndChoices(
  facility: SpaceFacility | undefined,
  date: string,
  start: number,
  starts: readonly number[],
  entries: readonly Taken[],
  now: string,
): number[] {
  const open = facility?.hours[weekdayIndex(date)]
  if (!facility || !open || !starts.includes(start) || !(facility.step > 0)) return []
  const { step, buffer } = facility
  const { today, minute } = clockOf(now)
  const taken = takenOn(facility, date, entries)
  const ends = []
  for (let end = start + step; end + buffer <= open[1]; end += step) {
    if (!isFree(taken, start, end + buffer)) break
    if (date !== today || end > minute) ends.push(end)
  }
  return ends
}

/** Returns the end for the default length, or for the longest one that fits. */
export const defaultEnd = (
  ends: readonly number[],
  start: number,
  { duration }: Pick<SpaceFacility, 'duration'>,
) => ends.find((end) => end >= start + duration) ?? ends.at(-1)
