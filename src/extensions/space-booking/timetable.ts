import type { BookingEntry, SpaceFacility } from './records'
import { weekdayIndex } from './times'

const HOUR = 60
const USUAL_RANGE = [540, 1260] as const
/** Minimum height in rem at which the shortest booking is readable and can be clicked. */
const LOWEST_CELL = 2.25

/** Returns the range of a day's timetable in minutes, and its scale in rem per minute. */
export function timetableOf(rooms: readonly SpaceFacility[], entries: readonly BookingEntry[], date: string) {
  const ranges = [
    ...rooms.flatMap(({ hours }) => [hours[weekdayIndex(date)] ?? []].filter(([open]) => open !== undefined)),
    ...entries.filter(({ all_day }) => !all_day).map(({ start, occupied_end }) => [start, occupied_end]),
  ] as [number, number][]
  const [from, to] = ranges.length
    ? [
        Math.floor(Math.min(...ranges.map(([start]) => start)) / HOUR) * HOUR,
        Math.ceil(Math.max(...ranges.map(([, end]) => end)) / HOUR) * HOUR,
      ]
    : USUAL_RANGE
  const scale = Math.max(0.1, LOWEST_CELL / Math.min(...rooms.map(({ step }) => step)))
  const marks = Array.from({ length: (to - from) / HOUR }, (_, at) => from + at * HOUR)
  return { from, to, scale, marks }
}
