import { listOf } from '@/utils/listOf'
import type { MemberKey } from './members'
import { request } from './request'

/** Sent and kept as its Korean label. 미선택 is a day without an entry, not an absence. */
export type AttendanceStatus = '출석' | '지각' | '조퇴' | '결석' | '미선택'

/** Whoever was marked as present by mistake keeps the hours of that visit in the record: an absence has none. */
export const hasHours = (status: string | undefined) => status !== '결석' && status !== '미선택'

/** One member on one day of a lesson. */
export interface AttendanceRecord {
  /** "YYYY-MM-DD" */
  date: string
  status: AttendanceStatus
  reason?: string
  /** "YYYY-MM-DDTHH:mm:ss", the centre's wall clock */
  time?: string | null
  /** The same form, or an instant with its zone. */
  leave_time?: string | null
}

/** What one member attended in one lesson. */
export interface MemberLessonAttendance {
  id: number
  title: string
  attendance?: AttendanceRecord[]
}

/** Every lesson in which the member has attendance, from the first day on. */
export async function listMemberAttendance(center: string, member: MemberKey, signal?: AbortSignal) {
  const path = `/lesson/attendance/member/${encodeURIComponent(member)}/`
  return listOf<MemberLessonAttendance>(await request.get(center, path, { params: { range: 'all' }, signal }))
}

/** One member in the roster of a lesson's day; without an entry of that day the status is none. */
export interface AttendanceRosterRow extends Partial<Omit<AttendanceRecord, 'status'>> {
  member_id?: MemberKey
  member_name?: string
  /** Some servers write the member this way instead. */
  id?: MemberKey
  name?: string
  member?: { id?: MemberKey; name?: string }
  status?: string
  /** Weekday letters on which the member comes. */
  attendance_days?: string[]
  /** Weekday letter to start time. */
  time_slot_map?: Record<string, string>
}
export interface AttendanceRoster {
  lesson?: string
  records: AttendanceRosterRow[]
}
export interface AttendanceChange {
  member_id: MemberKey
  status: string
  /** Left out, the recorded note and times stay as they are. */
  reason?: string
  time?: string | null
  leave_time?: string | null
}
/** "LEAVE": that somebody has gone home. */
export type AttendanceNoticeKind = 'ATTENDANCE' | 'LEAVE'
export interface AttendanceNoticeResult {
  success?: boolean
  member?: string
  message?: string
}

const path = (lesson: string | number) => `/lesson/${encodeURIComponent(lesson)}/attendance/`

export async function readAttendanceRoster(
  center: string,
  lesson: string | number,
  date: string,
  signal?: AbortSignal,
) {
  const roster = await request.get<AttendanceRoster>(center, path(lesson), {
    params: { attendance_date: date },
    signal,
  })
  if (!Array.isArray(roster?.records)) throw new Error('No roster')
  return roster
}
/** Writes these entries and no others; answers whom it newly marked as present. */
export const saveAttendance = (
  center: string,
  lesson: string | number,
  date: string,
  records: AttendanceChange[],
) => request.post<{ changed_to_present_ids?: MemberKey[] }>(center, path(lesson), { date, records })

/** Records that these members have gone; the server stamps the time. An answer in another form tells nothing. */
export const saveDepartures = (
  center: string,
  lesson: string | number,
  date: string,
  records: { member_id: MemberKey }[],
) =>
  request.post<{ changed_to_leave_ids?: MemberKey[]; leave_times?: Record<string, string | null> }>(
    center,
    `${path(lesson)}leave/`,
    { date, records },
  )

/** One entry for everybody to whom a notice was requested. */
export async function notifyGuardians(
  center: string,
  lesson: string | number,
  notice: { date: string; member_ids: MemberKey[]; alert_type: AttendanceNoticeKind },
) {
  const answer = await request.post<{ results?: AttendanceNoticeResult[] }>(
    center,
    `${path(lesson)}notify`,
    notice,
  )
  if (!Array.isArray(answer?.results)) throw new Error('No results')
  return answer.results
}

type ByDate = Record<string, string | null | undefined>
/** One member's month in a lesson, by dates "YYYY-MM-DD". */
export interface AttendanceCalendarRow {
  id?: MemberKey
  member_id?: MemberKey
  member_name?: string
  /** The number on the attendance card; only with the projection "cards". */
  member_number?: string | null
  records?: ByDate
  attendance_times?: ByDate
  leave_times?: ByDate
  reasons?: ByDate
  /** What stands in the member's reservation of that date. */
  reservation_dates?: ByDate
}
/** What a page of a lesson's month has besides its rows. */
export interface AttendanceCalendarSummary {
  /** One column each, in this order. */
  dates?: string[]
  makeup_enabled?: boolean
  has_makeup_history?: boolean
  /** Dates that exist only through reservations. */
  reservation_only_dates?: string[]
}
/** A paged list; it takes `month` ("YYYY-MM") and `status`. */
export const attendanceCalendarPath = (lesson: string | number) => `${path(lesson)}calendar/`
