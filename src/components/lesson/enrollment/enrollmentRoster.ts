import { listLessonCandidates } from '@/api/lessonEnrollment'
import { daysOfLesson, timesOfLesson } from '@/api/lessonWeek'
import { readLesson, type LessonKey } from '@/api/lessons'
import type { MemberKey } from '@/api/members'
import { WEEKDAYS } from '@/utils/dates'
import { attendanceOf, enrollmentRow, type Attendance } from './enrollmentRows'

export type LessonRoster = Awaited<ReturnType<typeof readRoster>>

/** Loads a lesson with all members who can attend it. */
export async function readRoster(center: string, lessonId: LessonKey, signal?: AbortSignal) {
  const [lesson, candidates] = await Promise.all([
    readLesson(center, lessonId, signal),
    listLessonCandidates(center, lessonId, signal),
  ])
  const [days, times] = [daysOfLesson(lesson), timesOfLesson(lesson)]
  const rows = candidates.map((one) => enrollmentRow(one, () => days))
  return { lesson, days, times, rows }
}

/**
 * When all members attend, by member and weekday: `{ '12 월': '17:00' }`. In this form, edits of different days can be merged.
 * Deleted members have no entries.
 */
export type Timetable = Record<string, string>
const AWAY = 'away'
const NO_TIME = 'no time'

export const timetableOf = (rows: (Attendance & { id: MemberKey })[]): Timetable =>
  Object.fromEntries(
    rows.flatMap(({ id, days, times }) =>
      WEEKDAYS.map((day) => [`${id} ${day}`, days.includes(day) ? times[day] || NO_TIME : AWAY]),
    ),
  )

export function attendanceIn(timetable: Timetable, id: MemberKey) {
  const timeOn = (day: string) => timetable[`${id} ${day}`] ?? AWAY
  const days = WEEKDAYS.filter((day) => timeOn(day) !== AWAY)
  const times = days.map((day) => [day, timeOn(day).replace(NO_TIME, '')])
  return attendanceOf({ attendance_days: days, time_slot_map: Object.fromEntries(times) })
}
