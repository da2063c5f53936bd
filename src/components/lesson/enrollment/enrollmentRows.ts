import { reactive } from 'vue'
import type { LessonCandidate } from '@/api/lessonEnrollment'
import type { MemberKey } from '@/api/members'
import type { Tag } from '@/api/tags'
import type { TableColumn } from '@/core/tableTypes'
import { inWeekOrder } from '@/utils/dates'
import { listOf } from '@/utils/listOf'

/** When somebody attends: weekday letters, and the time of each weekday that the lesson is held on. */
export interface Attendance {
  days: string[]
  times: Record<string, string>
}
/** One member as the roster is being filled in. Below a weekday's letter stands the time on that day. */
export interface EnrollmentRow extends Attendance {
  id: MemberKey
  name: string
  photo_url: string
  tags_detail: Tag[]
  /** The hours as they were, also of days that the lesson has left. */
  hours: Record<string, string>
  [day: string]: unknown
}

/** One object for as long as the page is open, so that a press draws one row anew and the list stays where it is. */
export function enrollmentRow(candidate: LessonCandidate, lessonDays: string[]): EnrollmentRow {
  const row = reactive<EnrollmentRow>({
    id: keyOf(candidate),
    name: candidate.name || candidate.member_name || candidate.member?.name || '-',
    photo_url: candidate.photo_url || candidate.member?.photo_url || '',
    tags_detail: listOf<Tag>(candidate.tags_detail),
    hours: { ...candidate.time_slot_map },
    ...attendanceOf(candidate, lessonDays),
  })
  for (const day of lessonDays)
    Object.defineProperty(row, day, { get: () => (row.days.includes(day) ? row.times[day] : '') })
  Object.defineProperty(row, 'former', { get: () => formerDays(row, lessonDays).join(', ') })
  return row
}

export const keyOf = ({ id, member_id }: LessonCandidate): MemberKey => id ?? member_id ?? ''

/** Days on which the lesson isn't held any more stay the member's; the times of such days are dropped. */
export function attendanceOf(
  { attendance_days: days, time_slot_map: times }: LessonCandidate,
  lessonDays: string[],
): Attendance {
  return {
    days: Array.isArray(days) ? [...days] : [],
    times: Object.fromEntries(lessonDays.map((day) => [day, times?.[day] || ''])),
  }
}

/** Days on which somebody is enrolled, though the lesson has moved away from them: nobody takes attendance then. */
export const formerDays = (row: Attendance, lessonDays: string[]) =>
  row.days.filter((day) => !lessonDays.includes(day))

const hourOn = (row: EnrollmentRow, day: string) => row.times[day] ?? row.hours[day] ?? ''

/** The days and hours at which somebody is enrolled, though the lesson isn't held then any more. */
export const goneOf = (row: EnrollmentRow, lessonDays: string[], lessonTimes: string[]) => [
  ...formerDays(row, lessonDays),
  ...row.days
    .map((day) => hourOn(row, day))
    .filter((time) => time && lessonTimes.length && !lessonTimes.includes(time)),
]

/** In place of a new day: whoever came then doesn't any more. */
export const NO_DAY = '-'

/** Takes somebody along to the new days and hours. Those that still are stay as they are. */
export function moveAlong(row: EnrollmentRow, moves: Record<string, string>) {
  for (const day of row.days) {
    const [to, hour] = [moves[day] ?? day, hourOn(row, day)]
    if (to !== day) {
      const others = row.days.filter((other) => other !== day && other !== to)
      row.days = inWeekOrder(to === NO_DAY ? others : [...others, to])
      if (to !== NO_DAY) row.times[to] ||= moves[hour] ?? hour
    } else if (moves[hour] && day in row.times) row.times[day] = moves[hour]
  }
}

/** A weekday that is switched on has no time yet, unless there is only one to choose. */
export function toggleDay(row: Attendance, day: string, lessonTimes: string[]) {
  if (row.days.includes(day)) {
    row.days = row.days.filter((other) => other !== day)
    row.times[day] = ''
  } else {
    row.days = inWeekOrder([...row.days, day])
    row.times[day] = onlyTime(lessonTimes) ?? ''
  }
}

export const onlyTime = (times: string[]) => (times.length === 1 ? times[0] : undefined)

/** Exactly these days, all at one time. */
export function setDays(row: Attendance, days: string[], time: string) {
  row.days = inWeekOrder(days)
  for (const day of Object.keys(row.times)) row.times[day] = days.includes(day) ? time : ''
}

export const enrollmentColumns = (
  memberTitle: string,
  lessonDays: string[],
  hasFormerDays: boolean,
): TableColumn<EnrollmentRow>[] => [
  { accessorKey: 'photo_url', header: '사진', cellType: 'photo' },
  {
    accessorKey: 'name',
    header: `${memberTitle}명`,
    cellType: 'name',
    identityPhotoKey: 'photo_url',
    sortable: true,
  },
  ...lessonDays.map((day) => ({ accessorKey: day, header: day })),
  ...(hasFormerDays ? [{ accessorKey: 'former', header: '이전 요일' }] : []),
  { accessorKey: 'tags_detail', header: '태그', cellType: 'tags' },
]
