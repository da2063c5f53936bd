import { daysOfLesson, withoutRemovedTimes, timesOfLesson } from '@/api/lessonWeek'
import type { Lesson } from '@/api/lessons'
import type { MemberLessonSchedule } from '@/api/members'
import { WEEKDAYS } from '@/utils/dates'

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

/** Returns the schedule of a member who attends on all days of the lesson, at its first time. */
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

/**
 * Updates the days and times that can be chosen to the lesson's current ones. For a deleted lesson they stay as stored. Chosen days
 * that the lesson no longer has are kept: it may have moved only for the school holidays.
 */
export function normalizeScheduleEntry(entry: MemberLessonSchedule, lesson?: Lesson): MemberLessonSchedule {
  const days = lesson ? daysOfLesson(lesson) : inWeekOrder(entry.lesson_days)
  const times = lesson ? timesOfLesson(lesson) : entry.lesson_times.filter(Boolean)
  const untimed = days.filter((day) => entry.attendance_days.includes(day) && !(day in entry.time_slot_map))
  return {
    ...entry,
    lesson_title: entry.lesson_title || lesson?.title || UNTITLED_LESSON,
    lesson_days: days,
    lesson_times: times,
    attendance_days: inWeekOrder(entry.attendance_days),
    time_slot_map: {
      ...entry.time_slot_map,
      ...Object.fromEntries(untimed.map((day) => [day, times[0] ?? ''])),
    },
  }
}

/** Switches a day on or off. Switched on, it gets its last time back, in case it was switched off by mistake. */
export function toggleScheduleDay(entry: MemberLessonSchedule, day: string, lastTime = '') {
  if (entry.attendance_days.includes(day)) {
    entry.attendance_days = entry.attendance_days.filter((other) => other !== day)
    entry.time_slot_map[day] = ''
  } else {
    entry.attendance_days = inWeekOrder([...entry.attendance_days, day])
    entry.time_slot_map[day] ||= lastTime || (entry.lesson_times[0] ?? '')
  }
}

export const formerScheduleDays = ({ attendance_days, lesson_days }: MemberLessonSchedule) =>
  attendance_days.filter((day) => !lesson_days.includes(day))

/** Whether the required days and times are chosen. A lesson without weekdays needs none. */
export function isScheduleComplete({
  attendance_days,
  lesson_days,
  lesson_times,
  time_slot_map,
}: MemberLessonSchedule) {
  const isTimed = (day: string) => !lesson_times.length || lesson_times.includes(time_slot_map[day] ?? '')
  return (
    (attendance_days.length > 0 || !lesson_days.length) &&
    lesson_days.every((day) => !attendance_days.includes(day) || isTimed(day))
  )
}

/** Returns "월 15:00 · 수 16:00", with only the days that the lesson still has. */
export function describeScheduleDays(entry: MemberLessonSchedule) {
  const { attendance_days, time_slot_map } = withoutRemovedTimes(entry, entry)
  const texts = attendance_days.map((day) => {
    const time = time_slot_map[day] || (entry.lesson_times?.length ? '시간 미설정' : '')
    return time ? `${day} ${time}` : day
  })
  return texts.join(' · ') || (entry.attendance_days?.length ? '지금은 오는 요일 없음' : '요일 미설정')
}
