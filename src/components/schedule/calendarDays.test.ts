import { expect, it } from 'vitest'
import {
  calendarEvent,
  dayMarks,
  eventsByDay,
  existingDay,
  monthDays,
  monthEnd,
  monthStart,
  periodText,
  swipedMonths,
} from './calendarDays'

const event = (start: string, end: string | null = null, more = {}) =>
  calendarEvent({ id: 1, title: '일정', start, end, ...more }, false)

it('shows six weeks from Monday on, also if the month begins on a Monday', () => {
  const march = monthDays('2027-03-15')
  expect([march[0], march.at(-1), march.length]).toEqual(['2027-03-01', '2027-04-11', 42])
  expect(monthDays('2026-02-28')[0]).toBe('2026-01-26')
  expect([monthStart('2026-12-31', 1), monthEnd('2028-02-10')]).toEqual(['2027-01-01', '2028-02-29'])
  expect(['2026-02-30', '2026-2-3', '2026-02-28T10:00', undefined].map(existingDay)).toEqual(
    Array(4).fill(undefined),
  )
})

it.each([
  ['2026-03-30', '2026-04-02', ['2026-03-30', '2026-03-31', '2026-04-01', '2026-04-02']],
  ['2026-03-04T22:00', '2026-03-05T00:00', ['2026-03-04']],
  ['2026-03-04T15:30:00Z', null, ['2026-03-05']],
  ['2026-01-01', '2026-02-23', ['2026-02-23']],
  ['2026-04-05', '2026-05-05', ['2026-04-05']],
  ['soon', null, []],
])('lists an event from %s to %s on %j', (start, end, expected) => {
  const byDay = eventsByDay(monthDays('2026-03-01'), [event(start, end)])
  expect([...byDay].flatMap(([day, events]) => events.map(() => day))).toEqual(expected)
})

it('marks a day with three colours and the number of further events', () => {
  const colors = ['#111111', '', '#333333', '#444444', '#555555']
  expect(dayMarks(colors.map((color) => event('2026-03-04', null, { color })))).toEqual({
    colors: ['#111111', '#6B7280', '#333333'],
    more: 2,
  })
})

it.each([
  [-47, 0, 0],
  [-48, 0, 1],
  [60, 20, -1],
  [60, 70, 0],
])('a swipe by %i and %i pixels changes the month by %i', (x, y, months) =>
  expect(swipedMonths({ clientX: 100, clientY: 100 }, { clientX: 100 + x, clientY: 100 + y })).toBe(months),
)

it('formats the period of an event', () => {
  const texts = [
    event('2026-03-04T10:00', '2026-03-04T11:00'),
    event('2026-03-04T10:00'),
    event('2026-03-04', '2026-03-05', { allDay: true }),
    event('2026-03-04T10:00', null, { all_day: false, allDay: true }),
  ].map(periodText)
  expect(texts).toEqual([
    '2026-03-04 10:00 ~ 2026-03-04 11:00',
    '2026-03-04 10:00',
    '2026-03-04 ~ 2026-03-05 · 하루 종일',
    '2026-03-04 10:00',
  ])
})
