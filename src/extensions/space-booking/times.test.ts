/*
 * Checks the time arithmetic behind the booking pages: free starts, possible ends, the timetable's
 * range and scale, and the period of the booking list. The cases share one room, one booking on a
 * Monday and a clock set a month earlier, and override just the values they are about. Times are
 * minutes from midnight and are mostly formatted before comparison, so that a failure shows
 * readable hours.
 */
import { describe, expect, it } from 'vitest'
import { defaultFacilityHours, facilityHoursSummary, type BookingEntry, type SpaceFacility } from './records'
import {
  bookingEndChoices,
  formatMinutes,
  freeSlotStarts,
  historyPeriod,
  parseMinutes,
  defaultEnd,
  weekdayIndex,
} from './times'
import { timetableOf } from './timetable'

const MONDAY = '2024-04-01'
const BEFORE = '2024-03-01T09:00:00'
const room = {
  id: 1,
  active: true,
  step: 30,
  buffer: 10,
  duration: 60,
  hours: defaultFacilityHours(),
} as SpaceFacility
/**
 * `end` equals `occupied_end` unless overridden, since the free-time functions read only the
 * latter. The cleaning time must therefore be part of the number passed: 670 stands for a booking
 * until 660 plus the buffer of 10.
 */
const entry = (start: number, occupied_end: number, values = {}) =>
  ({ facility_id: 1, date: MONDAY, start, end: occupied_end, occupied_end, ...values }) as BookingEntry
const taken = [entry(600, 670)]
const times = (minutes: number[]) => minutes.map(formatMinutes)

it('parses and formats times and weekdays', () => {
  expect([545, 1440].map(formatMinutes)).toEqual(['09:05', '24:00'])
  expect(['09:00', '24:00', '9:00', ''].map(parseMinutes)).toEqual([540, 1440, Number.NaN, Number.NaN])
  expect(['2024-03-31', MONDAY].map(weekdayIndex)).toEqual([6, 0])
  expect(facilityHoursSummary({ hours: { 0: [540, 1260], 1: null, 6: [600, 1440] } })).toBe(
    '월 09:00–21:00 · 일 10:00–24:00',
  )
})

describe('free times', () => {
  const starts = (values: Partial<SpaceFacility> = {}, entries = taken, now = BEFORE, date = MONDAY) =>
    times(freeSlotStarts({ ...room, ...values }, date, entries, now))

  it('leave time for cleaning, before and after', () => {
    // A start needs step plus buffer, 40 minutes. 540 fits, as 580 is before 600; 570 would run
    // until 610, and 660 is still inside the occupied range, so 690 is next.
    expect(starts().slice(0, 3)).toEqual(['09:00', '11:30', '12:00'])
    expect(starts().at(-1)).toBe('20:00')
    // Bookings that only touch don't overlap.
    expect(starts({ buffer: 0 }, [entry(600, 660)]).slice(0, 3)).toEqual(['09:00', '09:30', '11:00'])
  })

  // The last case needs the check of `step`: with 0, the loop over the starts would never advance.
  it.each<[string, Partial<SpaceFacility>, BookingEntry[], string, string]>([
    ['a room out of use', { active: false }, [], BEFORE, MONDAY],
    ['a closed day', {}, [], BEFORE, '2024-03-31'],
    ['a day that is over', {}, [], '2024-04-02T00:00:00', MONDAY],
    ['a day taken as a whole', {}, [entry(0, 1440)], BEFORE, MONDAY],
    ['an unknown time', {}, [], '', MONDAY],
    ['a grid of nothing', { step: 0 as 15 }, [], BEFORE, MONDAY],
  ])('don’t exist for %s', (_, values, entries, now, date) =>
    expect(starts(values, entries, now, date)).toEqual([]),
  )

  it('begin with the next minute, and ignore cancelled bookings and other rooms', () => {
    expect(starts({}, [], `${MONDAY}T10:00:00`)[0]).toBe('10:00')
    // Thirty seconds into 10:00, the earliest minute is 601, so the next start on the grid is 630.
    expect(starts({}, [], `${MONDAY}T10:00:30.5+09:00`)[0]).toBe('10:30')
    const others = [
      entry(540, 1260, { cancelled: true }),
      entry(540, 1260, { facility_id: 2 }),
      entry(540, 1260, { date: '2024-04-08' }),
    ]
    expect(starts({}, others)[0]).toBe('09:00')
  })

  it('end before the next booking, with the default length if it fits', () => {
    const ends = (start: number, now = BEFORE) =>
      bookingEndChoices(room, MONDAY, start, freeSlotStarts(room, MONDAY, taken, now), taken, now)
    expect(times(ends(540))).toEqual(['09:30'])
    // The last end is 1230, because 1260 plus the buffer would pass closing time.
    expect([times(ends(690))[0], times(ends(690)).at(-1)]).toEqual(['12:00', '20:30'])
    // 690 + 60 is offered; 540 + 60 isn't, so the longest possible end, 570, is used.
    expect([defaultEnd(ends(690), 690, room), defaultEnd(ends(540), 540, room)]).toEqual([750, 570])
    expect(ends(600)).toEqual([])
    // A booking that has already begun can only end in the future.
    expect(times(bookingEndChoices(room, MONDAY, 540, [540], [], `${MONDAY}T10:00:00`))[0]).toBe('10:30')
  })
})

it('makes the shortest booking tall enough to read', () => {
  const quarter = { ...room, step: 15 } as SpaceFacility
  const hourly = { ...room, step: 60 } as SpaceFacility
  expect(timetableOf([quarter, hourly], [], MONDAY).scale).toBe(0.15)
  const late = timetableOf([hourly], [entry(1200, 1270)], MONDAY)
  // 2.25 / 60 is below the minimum scale of 0.1. The end 1270 is rounded up to 1320, which gives
  // (1320 - 540) / 60 = 13 marks.
  expect([late.scale, late.from, late.to, late.marks.length]).toEqual([0.1, 540, 1320, 13])
  expect(timetableOf([room], [entry(0, 1440, { all_day: true })], '2024-03-31')).toMatchObject({
    from: 540,
    to: 1260,
  })
})

it.each([
  [{}, '2027-03-08', '2027-04-07'],
  [{ start: '2027-03-20' }, '2027-03-20', '2027-04-07'],
  [{ start: '2027-06-01' }, '2027-06-01', '2027-07-01'],
  [{ end: '2027-02-10' }, '2027-01-11', '2027-02-10'],
])('with %j, lists the bookings from %s to %s', (days, start, end) =>
  expect(historyPeriod(days, '2027-03-08')).toEqual({ start, end }),
)
