/*
 * Checks how a lesson turns into display texts, which filter values a set of rows yields, and
 * which closing states and links a row allows. The cases give only the fields that matter and pass
 * through `lessonRow` first, so the later checks work on complete rows.
 */
import { expect, test } from 'vitest'
import type { Lesson } from '@/api/lessons'
import { heldDays, instructorsOfLessons, lessonRow } from './lessonRows'
import { canClose, lessonLinks } from './lessonTasks'

const row = (lesson: Partial<Lesson>) => lessonRow({ id: 1, title: '초등부', ...lesson })

// The blank part of "월, ,격주" is dropped after trimming, while "격주" stays although it isn't a
// weekday. Where `timeslots` has entries, they replace `lesson_times`, so 09:00 doesn't appear.
test.each<[Partial<Lesson>, object]>([
  [{}, { display_day_summary: '', display_period: '', display_time_summary: '', info: '초등부' }],
  [
    { lesson_days: '월, ,격주', start_day: '2026-03-02', memo: '도복' },
    {
      display_day_summary: '월·격주',
      display_day_detail: '수업 요일: 월, 격주',
      display_period: '2026-03-02 ~',
      info: '초등부 도복',
    },
  ],
  [
    {
      end_day: '2026-03-06',
      lesson_times: ['09:00'],
      timeslots: [{ time: '10:00:00', end_time: '11:30:00' }],
    },
    { display_period: '~ 2026-03-06', display_time_summary: '10:00 ~ 11:30' },
  ],
  [{ time_slots: [{ time: '17:00:00' }, { time: '18:00:00' }] }, { display_time_summary: '17:00 / 18:00' }],
  [
    { instructors: [{ id: 1, name: ' 김사범 ' }, { id: 2 }] },
    { display_instructor_detail: '담당자: 김사범' },
  ],
])('a lesson with %j reads %j', (lesson, texts) => {
  expect(row(lesson)).toMatchObject(texts)
})

test('filters list valid weekdays in order, and each instructor once under the first name found', () => {
  const rows = [
    row({
      lesson_days: '토,월,격주',
      instructors: [
        { id: 1, name: '한사범' },
        { id: '2', name: '강사범' },
      ],
    }),
    row({
      lesson_days: ['월'],
      instructors: [
        { id: '1', name: '다른 이름' },
        { id: 3, name: ' ' },
      ],
    }),
  ]
  expect(heldDays(rows)).toEqual(['월', '토'])
  // Instructor 1 occurs as a number and as a string, and counts once. The rows are reversed before
  // duplicates are removed, so the earliest name is written last and wins. Instructor 3 has only a
  // blank name and is left out.
  expect(instructorsOfLessons(rows).map(({ name }) => name)).toEqual(['강사범', '한사범'])
})

test.each<[Partial<Lesson>, string]>([
  [{ state: 'published' }, ''],
  [{ state: 'draft', registration_enabled: true }, 'cancelled'],
  [{ state: 'published', registration_enabled: true }, 'completed cancelled'],
  [{ state: 'closed', has_registrations: true }, 'completed cancelled'],
  [{ state: 'completed', registration_enabled: true }, ''],
  [{ state: 'cancelled', has_registrations: true }, ''],
])('a lesson with %j can become "%s"', (lesson, states) => {
  // The order of this array fixes the expected text: both states give "completed cancelled", none
  // gives an empty string.
  const possible = (['completed', 'cancelled'] as const).filter((state) => canClose(row(lesson), state))
  expect(possible.join(' ')).toBe(states)
})

// Existing sign-ups keep the centre's link even when registration is off, but members then get
// only their history. `reservation_available` alone adds no link: it also takes enabled
// reservations or earlier ones.
test.each<[Partial<Lesson>, string[], string[]]>([
  [{}, [], []],
  [{ registration_enabled: true }, ['신청 관리'], ['신청하기']],
  [{ registration_enabled: true, state: 'closed' }, ['신청 관리'], ['신청 내역']],
  [{ has_registrations: true, reservation_enabled: true }, ['신청 관리'], ['신청 내역']],
  [{ reservation_available: true }, [], []],
  [{ reservation_available: true, reservation_enabled: true }, ['예약 관리'], ['예약하기']],
  [{ reservation_available: true, has_reservation_history: true }, ['예약 관리'], ['예약 내역']],
])('a lesson with %j leads the centre to %j and members to %j', (lesson, work, offers) => {
  const labels = (isMember: boolean) => lessonLinks('A1', row(lesson), isMember).map(({ label }) => label)
  expect([labels(false), labels(true)]).toEqual([work, offers])
})
