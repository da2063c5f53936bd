import { daysOfLesson, timesOfLesson, type Lesson } from '@/api/lessons'
import type { MemberLessonSchedule } from '@/api/members'
import { WEEKDAYS } from '@/utils/dates'

/** When a member attends each lesson: the rules of the form and its dialog. */
export const UNTITLED_LESSON = '제목 없는 수업'

const inWeekOrder = (days: string[]): string[] => WEEKDAYS.filter((day) => days.includes(day))

export function copySchedule(entry: MemberLessonSchedule): MemberLessonSchedule {
  return {
    ...entry,
    lesson_days: [...(entry.lesson_days ?? [])],
    lesson_times: [...(entry.lesson_times ?? [])],
    attendance_days: [...(entry.attendance_days ?? [])],
    time_slot_map: { ...entry.time_slot_map },
  }
}

/** All days of the lesson at its first time. */
export function lessonScheduleFromLesson(lesson: Lesson): MemberLessonSchedule {
  const days = daysOfLesson(lesson)
  const times = timesOfLesson(lesson)
  return {
    lesson_id: lesson.id,
    lesson_title: lesson.title || UNTITLED_LESSON,
    lesson_days: days,
    lesson_times: times,
    attendance_days: [...days],
    time_slot_map: Object.fromEntries(days.map((day) => [day, times[0] ?? ''])),
  }
}

/** Completes a stored entry from its lesson, which may have been changed or deleted since. */
export function normalizeScheduleEntry(entry: MemberLessonSchedule, lesson?: Lesson): MemberLessonSchedule {
  const ownDays = inWeekOrder(entry.lesson_days)
  const ownTimes = entry.lesson_times.filter(Boolean)
  const days = ownDays.length || !lesson ? ownDays : daysOfLesson(lesson)
  const times = ownTimes.length || !lesson ? ownTimes : timesOfLesson(lesson)
  const attended = days.filter((day) => entry.attendance_days.includes(day))
  const timed = days.filter((day) => day in entry.time_slot_map || attended.includes(day))
  return {
    ...entry,
    lesson_title: entry.lesson_title || lesson?.title || UNTITLED_LESSON,
    lesson_days: days,
    lesson_times: times,
    attendance_days: attended,
    time_slot_map: Object.fromEntries(timed.map((day) => [day, entry.time_slot_map[day] ?? times[0] ?? ''])),
  }
}

export function toggleScheduleDay(entry: MemberLessonSchedule, day: string) {
  if (entry.attendance_days.includes(day)) {
    entry.attendance_days = entry.attendance_days.filter((other) => other !== day)
    entry.time_slot_map[day] = ''
  } else {
    entry.attendance_days = inWeekOrder([...entry.attendance_days, day])
    entry.time_slot_map[day] ||= entry.lesson_times[0] ?? ''
  }
}

export function isScheduleComplete({ attendance_days, lesson_times, time_slot_map }: MemberLessonSchedule) {
  const isTimed = (day: string) => !lesson_times.length || lesson_times.includes(time_slot_map[day] ?? '')
  return attendance_days.length > 0 && attendance_days.every(isTimed)
}

/** "월 15:00 · 수 16:00" */
export function describeScheduleDays({ attendance_days, lesson_times, time_slot_map }: MemberLessonSchedule) {
  const texts = (attendance_days ?? []).map((day) => {
    const time = time_slot_map?.[day] || (lesson_times?.length ? '시간 미설정' : '')
    return time ? `${day} ${time}` : day
  })
  return texts.join(' · ') || '요일 미설정'
}
