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
 * A member's weekdays and the time on each. Days that the lesson no longer has are kept: they are stored nowhere else, and a
 * lesson moved for the holidays may move back.
 */
export interface Attendance {
  days: string[]
  times: Record<string, string>
}
/** One member in the roster form. */
export interface EnrollmentRow extends Attendance {
  id: MemberKey
  name: string
  photo_url: string
  tags_detail: Tag[]
  /** The attendance when the row was loaded. */
  stored: Attendance
  [day: string]: unknown
}

/** Creates a reactive row. The same object is kept while the page is open, so that an edit renders only this row. */
export function enrollmentRow(candidate: LessonCandidate, lessonDays: () => string[]): EnrollmentRow {
  const row = reactive<EnrollmentRow>({
    id: candidate.id ?? candidate.member_id ?? '',
    name: candidate.name || candidate.member_name || candidate.member?.name || '-',
    photo_url: candidate.photo_url || candidate.member?.photo_url || '',
    tags_detail: listOf<Tag>(candidate.tags_detail),
    ...attendanceOf(candidate),
    stored: attendanceOf(candidate),
  })
  for (const day of WEEKDAYS)
    Object.defineProperty(row, day, {
      get: () => (row.days.includes(day) ? row.times[day] || '수강' : ''),
    })
  Object.defineProperty(row, 'former', { get: () => formerDays(row, lessonDays()).join(', ') })
  return row
}

export const attendanceOf = ({
  attendance_days: days,
  time_slot_map: times,
}: LessonCandidate): Attendance => ({
  days: Array.isArray(days) ? [...days] : [],
  times: Object.fromEntries(WEEKDAYS.map((day) => [day, times?.[day] || ''])),
})

/** Returns the member's days on which the lesson no longer takes place. */
export const formerDays = (row: Attendance, lessonDays: string[]) =>
  row.days.filter((day) => !lessonDays.includes(day))

const hoursOf = ({ days, times }: Attendance) => days.map((day) => times[day]!).filter(Boolean)

/** Returns whether a member is enrolled on a day or at a time that the lesson no longer has. */
export const isLeftBehind = ({ days, times }: Attendance, lessonDays: string[], lessonTimes: string[]) =>
  days.some((day) => !lessonDays.includes(day) || isGone(times[day]!, lessonTimes))
/** Returns a notice about the members for whom `isLeftBehind` is true. `people` is the centre's word for members. */
export const leftBehindText = (people: string, count: number) =>
  `지금은 없는 요일이나 시간에 등록된 ${withParticle(people, '이')} ${formatCount(count)}명 있습니다.`
const isGone = (hour: string, lessonTimes: string[]) =>
  !!hour && lessonTimes.length > 0 && !lessonTimes.includes(hour)

/**
 * Returns the days and times for which a new one must be chosen after the lesson has moved. If one of them no longer exists,
 * all are returned: when 17:00 moves to 18:00, members at 18:00 may have to move to 19:00.
 */
export function usedTimes(rows: Attendance[], lessonDays: string[], lessonTimes: string[]) {
  const days = inWeekOrder([...new Set(rows.flatMap((row) => row.days))])
  const hours = [...new Set(rows.flatMap(hoursOf))].sort()
  return {
    days: days.every((day) => lessonDays.includes(day)) ? [] : days,
    hours: hours.some((hour) => isGone(hour, lessonTimes)) ? hours : [],
  }
}

/** Can be chosen instead of a new day: the old one is then removed from the members' days. */
export const NO_DAY = '-'

/**
 * Moves a member to new days and times. All moves are applied at once, so that days can be swapped. If two days become one, the
 * time of the day that stays is kept. Times on former days that aren't moved are kept as well.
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

/**
 * Returns whether an edit that removed days has left a member none on which the lesson takes place. `false` if the lesson took
 * place on all days that the member had before: the member simply leaves the lesson.
 */
export const losesPlace = ({ days, stored }: EnrollmentRow, lessonDays: string[]) =>
  formerDays(stored, lessonDays).length > 0 &&
  days.length < stored.days.length &&
  !days.some((day) => lessonDays.includes(day))

/** Restores removed days on which the lesson no longer takes place, unless the member was moved to new days. */
export function restoreFormerDays(row: EnrollmentRow, lessonDays: string[]) {
  const { days, times } = row.stored
  if (row.days.every((day) => days.includes(day)))
    for (const day of formerDays(row.stored, lessonDays)) setHour(row, day, times[day])
}

/** Sets a member's time on a day. Undefined removes the day. */
function setHour(row: Attendance, day: string, hour: string | undefined) {
  const others = row.days.filter((other) => other !== day)
  row.days = hour === undefined ? others : inWeekOrder([...others, day])
  row.times[day] = hour ?? ''
}

/** Switches a weekday on or off. The time stays empty, unless the lesson has only one. */
export function toggleDay(row: Attendance, day: string, lessonTimes: string[]) {
  setHour(row, day, row.days.includes(day) ? undefined : (onlyTime(lessonTimes) ?? ''))
}

export const onlyTime = (times: string[]) => (times.length === 1 ? times[0] : undefined)

/** Sets exactly these days of the lesson, all at one time. Former days stay: the lesson may have moved for the holidays only. */
export function setDays(row: Attendance, days: string[], time: string, lessonDays: string[]) {
  for (const day of lessonDays) setHour(row, day, days.includes(day) ? time : undefined)
}

export const enrollmentColumns = (
  memberTitle: string,
  lessonDays: string[],
  hasFormerDays: boolean,
  distinctName: (row: EnrollmentRow) => string,
): TableColumn<EnrollmentRow>[] => [
  { accessorKey: 'photo_url', header: '사진', cellType: 'photo' },
  {
    accessorKey: 'name',
    header: `${memberTitle}명`,
    cellType: 'name',
    identityPhotoKey: 'photo_url',
    sortable: true,
    exportValue: distinctName,
  },
  ...lessonDays.map((day) => ({ accessorKey: day, header: day })),
  ...(hasFormerDays ? [{ accessorKey: 'former', header: '이전 요일' }] : []),
  { accessorKey: 'tags_detail', header: '태그', cellType: 'tags' },
]
