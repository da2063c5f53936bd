import type { LessonAssignments, MemberAssignment } from '@/api/assignments'
import type { MemberLessonAttendance } from '@/api/attendance'
import { isAbsent, type AttendanceState } from '@/api/attendanceStates'
import type { ScheduleEvent } from '@/api/schedule'
import { urgencyOf } from '@/components/assignment/myAssignments'
import { timestampOf, seoulDate, seoulMinute, seoulTime } from '@/utils/dates'

const DAY = 86_400_000
type Fields = Record<string, unknown>
const isRecord = (value: unknown): value is Fields => typeof value === 'object' && value !== null
const firstOf = (record: Fields, names: string[]) =>
  names.map((name) => record[name]).find((value) => value !== undefined && value !== null && value !== '')

const LISTS = ['results', 'items', 'records']
const OF_ONE_RECORD = ['date', 'attendance_date', 'status', 'attendance_status']
const DAYS = ['date', 'attendance_date', 'day', 'checked_at', 'created_at', '__date']
const TIMES = ['time', 'attendance_time', 'checked_at', 'created_at']

/**
 * Converts a lesson's attendance to a list. The server sends a list, a page, a single record, or records by
 * date.
 */
export function normalizeAttendanceList(value: unknown): Fields[] {
  if (Array.isArray(value)) return value
  if (!isRecord(value)) return []
  const list = LISTS.map((name) => value[name]).find(Array.isArray)
  if (list) return list
  if (OF_ONE_RECORD.some((name) => name in value)) return [value]
  return Object.entries(value).map(([date, entry]) => ({
    __date: date,
    ...(isRecord(entry) ? entry : { status: entry }),
  }))
}

const STATUSES: Record<AttendanceState, string[]> = {
  출석: ['present', 'attendance', 'attended'],
  지각: ['late'],
  조퇴: ['early_leave', 'leave', 'left_early'],
  결석: ['absent', 'absence'],
}
const NONE = '기록 없음'
/** Returns the label of an attendance status for families. Unknown ones are returned unchanged. */
export function attendanceStatusLabel(value: unknown): string {
  const text = String(value ?? '').trim()
  const [label] = Object.entries(STATUSES).find(([, codes]) => codes.includes(text.toLowerCase())) ?? [text]
  return label === '미선택' ? NONE : label || '확인'
}

const dayOf = (record: Fields) => {
  const day = firstOf(record, DAYS)
  return (seoulTime(day) || String(day ?? '')).slice(0, 'YYYY-MM-DD'.length)
}
/**
 * Returns the time of a record. Timestamps are converted to Korean time; plain times are returned unchanged.
 */
function clockOf(record: Fields) {
  const time = firstOf(record, TIMES)
  const [clock = ''] = /\d{1,2}:\d\d/.exec(String(time ?? '')) ?? []
  return clock && (seoulMinute(time).slice('YYYY-MM-DDT'.length) || clock)
}

/** Returns the attendance records of a day, one per lesson. */
export const attendanceOn = (day: string, lessons: readonly Partial<MemberLessonAttendance>[]) =>
  lessons.flatMap(({ id, title, attendance }, index) => {
    const record = normalizeAttendanceList(attendance).find((one) => isRecord(one) && dayOf(one) === day)
    if (!record) return []
    const status = attendanceStatusLabel(firstOf(record, ['status', 'attendance_status']))
    return {
      key: String(record.id ?? `${id ?? index}-${day}`),
      lesson: title || '수업',
      status,
      // An absence may still have times from a visit that was recorded by mistake.
      time: isAbsent(status) || status === NONE ? '' : clockOf(record),
    }
  })

export function isPendingAssignment({ status, submitted, submitted_at }: Partial<MemberAssignment>) {
  const state = String(status ?? '').toLowerCase()
  if (['pending', 'missing'].includes(state)) return true
  return !['submitted', 'late'].includes(state) && !submitted && !submitted_at
}

export function assignmentDueLabel(
  { due_date, due_date_label }: Partial<MemberAssignment>,
  now = new Date(),
): string {
  if (!due_date) return due_date_label || '마감일 없음'
  const due = timestampOf(due_date)
  if (Number.isNaN(due)) return due_date_label || '-'
  const day = seoulDate(new Date(due))
  if (day === seoulDate(now)) return '오늘 마감'
  if (day === seoulDate(new Date(now.getTime() + DAY))) return '내일 마감'
  if (due < now.getTime()) return '마감 지남'
  const [, month, date] = day.split('-').map(Number)
  return `${month}월 ${date}일 마감`
}

/** Returns the assignments that still have to be submitted, the most urgent first. */
export function pendingAssignments(lessons: readonly LessonAssignments[], now = new Date()) {
  const pending = lessons.flatMap((lesson, index) =>
    (Array.isArray(lesson.assignments) ? lesson.assignments : []).flatMap((assignment, position) => {
      if (!isPendingAssignment(assignment)) return []
      const due = timestampOf(assignment.due_date)
      return {
        key: String(assignment.id ?? `${lesson.id ?? index}-${position}`),
        title: assignment.title || '과제',
        lesson: lesson.title || '수업',
        urgency: urgencyOf(assignment, now),
        dueLabel: assignmentDueLabel(assignment, now),
        isOverdue: due < now.getTime(),
        isDueToday: seoulTime(assignment.due_date).startsWith(seoulDate(now)),
      }
    }),
  )
  return pending.sort(
    (one, other) => one.urgency - other.urgency || one.title.localeCompare(other.title, 'ko'),
  )
}

/** Returns an event's time for the list of the day. */
export function eventTimeLabel({ start, end, all_day, allDay }: Partial<ScheduleEvent>): string {
  if (all_day || allDay) return '종일'
  const [from, to] = [seoulMinute(start), seoulMinute(end)]
  if (!from) return '-'
  const [day, begin] = from.split('T') as [string, string]
  return to.startsWith(day) && to !== from ? `${begin}–${to.slice(day.length + 1)}` : begin
}
