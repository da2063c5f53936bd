import { expect, it } from 'vitest'
import type { Lesson } from '@/api/lessons'
import { daysLater, todayInSeoul, WEEKDAYS, weekdayOf } from '@/utils/dates'
import { rosterRows } from './rosterRows'

const today = todayInSeoul()
const day = weekdayOf(today)
const otherDays = WEEKDAYS.filter((letter) => letter !== day)
it.each<[string, Partial<Lesson>, string, [boolean, string]]>([
  ['a lesson that is held', { lesson_days: [day], lesson_times: ['17:00'] }, today, [true, '17:00']],
  ['a lesson without weekdays', { lesson_days: [] }, today, [true, '17:00']],
  ['a lesson that has moved', { lesson_days: otherDays }, today, [false, '']],
  ['a past day of it', { lesson_days: otherDays }, daysLater(today, -7), [true, '17:00']],
  ['a lesson at another hour', { lesson_days: [day], lesson_times: ['10:00'] }, today, [true, '']],
  ['a reserved hour', { lesson_days: otherDays, reservation_enabled: true }, today, [true, '17:00']],
  [
    'a course of single dates on another day',
    { lesson_days: [day], schedule_mode: 'dates', dates: [daysLater(today, 7)] },
    today,
    [false, '17:00'],
  ],
])('expects members of %s as the lesson is now', (_what, lesson, date, expected) => {
  const record = { member_id: 1, attendance_days: [day], time_slot_map: { [day]: '17:00' } }
  const [row] = rosterRows({ records: [record] }, date, { id: 1, title: '초등부', ...lesson })
  expect([row!.isExpected, row!.slot]).toEqual(expected)
})
