/*
 * Builds sample calendar events whose dates are offsets from today, so the calendar has content
 * whenever the data is created. Timed events store a date with a time, while all-day events store
 * bare dates.
 */
import type { ScheduleEvent } from '../../src/api/schedule'
import { table } from '../core/store'

/** Timed and all-day events around today, with different visibility. Some belong to a series. */
export const events = table<ScheduleEvent>('events', (make) => {
  // Defaults to an internal event at 10:00 with no end; "more" is spread last and can replace any
  // of it.
  const event = (id: number, day: number, title: string, more: Partial<ScheduleEvent>): ScheduleEvent => ({
    id,
    created_by: 1,
    title,
    description: '',
    start: `${make.day(day)}T10:00`,
    end: null,
    all_day: false,
    visibility: 'internal',
    color: '#3B82F6',
    group: null,
    ...more,
  })
  // With one argument, the event starts and ends on the same date. The holiday uses -1 and 4, so
  // it is already under way today.
  const wholeDay = (first: number, last = first) => ({
    start: make.day(first),
    end: make.day(last),
    all_day: true,
  })
  return [
    event(1, 0, '강사 회의', { end: `${make.day(0)}T11:00`, location: '2층 회의실' }),
    event(2, 0, '승급 심사 준비물 점검', { start: `${make.day(0)}T16:30`, color: '' }),
    event(3, 0, '소방 점검', wholeDay(0)),
    event(4, 0, '원장 개인 일정', { start: `${make.day(0)}T19:00`, visibility: 'private', color: '#8B5CF6' }),
    event(5, -1, '방학', { ...wholeDay(-1, 4), visibility: 'public', color: '#22C55E' }),
    event(6, 3, '학부모 공개 수업과 새 학기 시간표 안내 (1부 유아부·초등부, 2부 성인반)', {
      start: `${make.day(3)}T14:00`,
      end: `${make.day(3)}T17:30`,
      visibility: 'public',
      description: '1부 14:00 유아부·초등부\n2부 16:00 성인반',
    }),
    ...[2, 9, 16].map((day, index) =>
      event(7 + index, day, '대회 준비 훈련', {
        start: `${make.day(day)}T18:00`,
        end: `${make.day(day)}T20:00`,
        group: 'training',
        color: '#EA580C',
      }),
    ),
  ]
})
