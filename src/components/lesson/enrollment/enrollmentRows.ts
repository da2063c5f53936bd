import { reactive } from 'vue'
import type { LessonCandidate } from '@/api/lessonEnrollment'
import type { MemberKey } from '@/api/members'
import type { Tag } from '@/api/tags'
import type { TableColumn } from '@/core/tableTypes'
import { formatCount } from '@/utils/count'
import { inWeekOrder, WEEKDAYS } from '@/utils/dates'
import { listOf } from '@/utils/listOf'
import { withParticle } from '@/utils/particles'

/**
 * When somebody attends: weekday letters, and the time of each weekday. Those of days that the lesson has left stay as well: who
 * came at which hour stands nowhere else, and a lesson that has moved for the holidays comes back.
 */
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
  [day: string]: unknown
}

/** One object for as long as the page is open, so that a press draws one row anew and the list stays where it is. */
export function enrollmentRow(candidate: LessonCandidate, lessonDays: () => string[]): EnrollmentRow {
  const row = reactive<EnrollmentRow>({
    id: keyOf(candidate),
    name: candidate.name || candidate.member_name || candidate.member?.name || '-',
    photo_url: candidate.photo_url || candidate.member?.photo_url || '',
    tags_detail: listOf<Tag>(candidate.tags_detail),
    ...attendanceOf(candidate),
  })
  for (const day of WEEKDAYS)
    Object.defineProperty(row, day, {
      get: () => (row.days.includes(day) ? row.times[day] || '수강' : ''),
    })
  Object.defineProperty(row, 'former', { get: () => formerDays(row, lessonDays()).join(', ') })
  return row
}

export const keyOf = ({ id, member_id }: LessonCandidate): MemberKey => id ?? member_id ?? ''

export const attendanceOf = ({
  attendance_days: days,
  time_slot_map: times,
}: LessonCandidate): Attendance => ({
  days: Array.isArray(days) ? [...days] : [],
  times: Object.fromEntries(WEEKDAYS.map((day) => [day, times?.[day] || ''])),
})

/** Days on which somebody is enrolled, though the lesson has moved away from them: nobody takes attendance then. */
export const formerDays = (row: Attendance, lessonDays: string[]) =>
  row.days.filter((day) => !lessonDays.includes(day))

const hoursOf = ({ days, times }: Attendance) => days.map((day) => times[day]!).filter(Boolean)

/** Somebody is enrolled on a day or at an hour at which the lesson isn't held any more. */
export const isLeftBehind = ({ days, times }: Attendance, lessonDays: string[], lessonTimes: string[]) =>
  days.some((day) => !lessonDays.includes(day) || isGone(times[day]!, lessonTimes))
/** What is said of them; `people` are members, as the centre calls them. */
export const leftBehindText = (people: string, count: number) =>
  `지금은 없는 요일이나 시간에 등록된 ${withParticle(people, '이')} ${formatCount(count)}명 있습니다.`
const isGone = (hour: string, lessonTimes: string[]) =>
  !!hour && lessonTimes.length > 0 && !lessonTimes.includes(hour)

/**
 * What somebody has to choose so that all get along to a lesson's new days and hours. As soon as one is gone, each that is in use
 * counts: whoever came at 18:00 may be meant to come at 19:00, although those of 17:00 come at 18:00 from now on.
 */
export function usedTimes(rows: Attendance[], lessonDays: string[], lessonTimes: string[]) {
  const days = inWeekOrder([...new Set(rows.flatMap((row) => row.days))])
  const hours = [...new Set(rows.flatMap(hoursOf))].sort()
  return {
    days: days.every((day) => lessonDays.includes(day)) ? [] : days,
    hours: hours.some((hour) => isGone(hour, lessonTimes)) ? hours : [],
  }
}

/** In place of a new day: whoever came then doesn't any more. */
export const NO_DAY = '-'

/**
 * Takes somebody along to the new days and hours, all at once: what one leaves may be where another goes. Where two days become
 * one, the hour of whoever came then already stays. On days that the lesson has left, and that move nowhere, hours stay, too.
 */
export function moveAlong(row: Attendance, moves: Record<string, string>, lessonDays: string[]) {
  const times: Record<string, string> = {}
  const staying = row.days.filter((day) => (moves[day] ?? day) === day)
  for (const day of [...staying, ...row.days.filter((other) => !staying.includes(other))]) {
    const [to, hour] = [moves[day] ?? day, row.times[day]!]
    if (to === NO_DAY) continue
    times[to] ||= lessonDays.includes(to) ? (moves[hour] ?? hour) : hour
  }
  row.days = inWeekOrder(Object.keys(times))
  row.times = attendanceOf({ time_slot_map: times }).times
}

/** After a lesson has moved, an edit leaves a member without any of its present days. */
export const losesPlace = (row: Attendance, before: Attendance, lessonDays: string[]) =>
  formerDays(before, lessonDays).length > 0 &&
  row.days.length < before.days.length &&
  !row.days.some((day) => lessonDays.includes(day))

/** Gives back former days that an edit has taken away. A member who was moved to new days keeps those alone. */
export function restoreFormerDays(row: Attendance, before: Attendance, lessonDays: string[]) {
  if (row.days.every((day) => before.days.includes(day)))
    for (const day of formerDays(before, lessonDays)) setHour(row, day, before.times[day])
}

/** Undefined: doesn't come on that day. */
export function setHour(row: Attendance, day: string, hour: string | undefined) {
  const others = row.days.filter((other) => other !== day)
  row.days = hour === undefined ? others : inWeekOrder([...others, day])
  row.times[day] = hour ?? ''
}

/** A weekday that is switched on has no time yet, unless there is only one to choose. */
export function toggleDay(row: Attendance, day: string, lessonTimes: string[]) {
  setHour(row, day, row.days.includes(day) ? undefined : (onlyTime(lessonTimes) ?? ''))
}

export const onlyTime = (times: string[]) => (times.length === 1 ? times[0] : undefined)

/** Of the lesson's days exactly these, all at one time. Those that it has left stay: it may have moved for the holidays alone. */
export function setDays(row: Attendance, days: string[], time: string, lessonDays: string[]) {
  for (const day of lessonDays) setHour(row, day, days.includes(day) ? time : undefined)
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
