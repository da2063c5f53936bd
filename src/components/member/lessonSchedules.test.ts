import { expect, test } from 'vitest'
import type { Lesson } from '@/api/lessons'
import {
  describeScheduleDays,
  isScheduleComplete,
  lessonScheduleFromLesson,
  normalizeScheduleEntry,
  toggleScheduleDay,
} from './lessonSchedules'

test.each<[Partial<Lesson>, string]>([
  [{ lesson_days: ['수', '월'], lesson_times: ['15:00', '16:00'] }, '월 15:00 · 수 15:00'],
  [{ lesson_days: '월, 수', time_slots: [{ time: '17:00:00' }] }, '월 17:00 · 수 17:00'],
  [{ lesson_days: ['토'], lesson_times: [] }, '토'],
  [{ lesson_days: [], lesson_times: ['15:00'] }, '요일 미설정'],
  [{ lesson_days: null, lesson_times: null, time_slots: null }, '요일 미설정'],
])('a lesson added as %o is attended on %s', (lesson, days) => {
  const entry = lessonScheduleFromLesson({ id: 1, title: '', ...lesson })
  expect([entry.lesson_title, describeScheduleDays(entry)]).toEqual(['제목 없는 수업', days])
  expect(isScheduleComplete(entry)).toBe(true)
})

test.each([
  [['화', '목'], ['17:00'], '화 17:00'],
  [['화', '목'], ['10:00'], '화 시간 미설정'],
  [['목'], ['17:00'], '지금은 오는 요일 없음'],
])(
  'describes only days and times that the lesson still has on %s at %s',
  (lesson_days, lesson_times, text) => {
    const hours = { 월: '17:00', 화: '17:00' }
    const entry = {
      lesson_id: 1,
      lesson_title: '초등부',
      attendance_days: ['월', '화'],
      time_slot_map: hours,
    }
    expect(describeScheduleDays({ ...entry, lesson_days, lesson_times })).toBe(text)
  },
)

test('keeps the position of a deselected day, and gives it the first time when it is selected again', () => {
  const entry = lessonScheduleFromLesson({
    id: 1,
    title: '초등부',
    lesson_days: '월,수',
    time_slots: ['17:00'],
  })
  toggleScheduleDay(entry, '월')
  expect([entry.attendance_days, entry.time_slot_map]).toEqual([['수'], { 월: '', 수: '17:00' }])
  toggleScheduleDay(entry, '월')
  expect(describeScheduleDays(entry)).toBe('월 17:00 · 수 17:00')
})

test("offers the lesson's current days, keeps former ones, and requires a new choice for a time that no longer exists", () => {
  const stored = {
    lesson_id: 1,
    lesson_title: '',
    lesson_days: [],
    lesson_times: [],
    attendance_days: ['금', '월', '일'],
    time_slot_map: { 월: '09:00', 일: '09:00' },
  }
  const lesson = { id: 1, title: '유아부', lesson_days: ['월', '수', '금'], lesson_times: ['15:00'] }
  const entry = normalizeScheduleEntry(stored, lesson)
  expect(entry).toEqual({
    ...lessonScheduleFromLesson(lesson),
    attendance_days: ['월', '금', '일'],
    time_slot_map: { 월: '09:00', 금: '15:00', 일: '09:00' },
  })
  expect(isScheduleComplete(entry)).toBe(false)
  expect(isScheduleComplete({ ...entry, attendance_days: ['금', '일'] })).toBe(true)
  expect(isScheduleComplete({ ...entry, attendance_days: [] })).toBe(false)
})
