import { listOf } from '@/utils/listOf'
import { isAbsent, type AttendanceState } from './attendanceStates'
import type { MemberKey } from './members'
import { request, SERVICE_TIMEOUT } from './request'

/**
 * Attendance status, sent and stored as its Korean label. "미선택" means that the day has no entry, not an
 * absence.
 */
export type AttendanceStatus = AttendanceState | '미선택'

/** Whether the record's times count. A member marked as present by mistake may still have times after the correction. */
export const hasHours = (status: string | undefined) => !isAbsent(status) && status !== '미선택'

/** Attendance of one member on one day of a lesson. */
export interface AttendanceRecord {
  /** "YYYY-MM-DD" */
  date: string
  status: AttendanceStatus
  reason?: string
  /** "YYYY-MM-DDTHH:mm:ss", the centre's wall clock */
  time?: string | null
  /** Same format as `time`, or a time with its zone. */
  leave_time?: string | null
}

/** One member's attendance in one lesson. */
export interface MemberLessonAttendance {
  id: number
  title: string
  attendance?: AttendanceRecord[]
}

/** Returns all lessons in which the member has attendance, with all days. */
export async function listMemberAttendance(center: string, member: MemberKey, signal?: AbortSignal) {
  const path = `/lesson/attendance/member/${encodeURIComponent(member)}/`
  return listOf<MemberLessonAttendance>(await request.get(center, path, { params: { range: 'all' }, signal }))
}

/** Row of the attendance list for one day of a lesson. The status is "미선택" if the day has no entry. */
export interface AttendanceRosterRow extends Partial<Omit<AttendanceRecord, 'status'>> {
  member_id?: MemberKey
  member_name?: string
  /** Some servers return the member in these fields instead. */
  id?: MemberKey
  name?: string
  member?: { id?: MemberKey; name?: string }
  status?: string
  /** Weekday letters on which the member comes. */
  attendance_days?: string[]
  /** Start time by weekday letter. */
  time_slot_map?: Record<string, string>
}
export interface AttendanceRoster {
  lesson?: string
  records: AttendanceRosterRow[]
}
export interface AttendanceChange {
  member_id: MemberKey
  status: string
  /** Leave these fields out to keep the recorded note and times. */
  reason?: string
  time?: string | null
  leave_time?: string | null
}
/** "LEAVE": the member has gone home. */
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
/** Saves only the given entries. Returns the members who are newly marked as present. */
export const saveAttendance = (
  center: string,
  lesson: string | number,
  date: string,
  records: AttendanceChange[],
) => request.post<{ changed_to_present_ids?: MemberKey[] }>(center, path(lesson), { date, records })

/**
 * Records that these members have left; the server sets the time. If the fields are missing in the response, the result is
 * unknown.
 */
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

/** Sends a notice to the members' guardians. Returns one result per member. */
export async function notifyGuardians(
  center: string,
  lesson: string | number,
  notice: { date: string; member_ids: MemberKey[]; alert_type: AttendanceNoticeKind },
) {
  const answer = await request.post<{ results?: AttendanceNoticeResult[] }>(
    center,
    `${path(lesson)}notify`,
    notice,
    { timeout: SERVICE_TIMEOUT },
  )
  if (!Array.isArray(answer?.results)) throw new Error('No results')
  return answer.results
}

type ByDate = Record<string, string | null | undefined>
/** Attendance of one member in a lesson during a month. The objects have dates, "YYYY-MM-DD", as keys. */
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
  /** Time of the member's reservation on that date. */
  reservation_dates?: ByDate
}
/** Fields of a page of a lesson's monthly attendance, besides its rows. */
export interface AttendanceCalendarSummary {
  /** Dates of the columns, in order. */
  dates?: string[]
  makeup_enabled?: boolean
  has_makeup_history?: boolean
  /** Dates without a lesson day on which members have reservations. */
  reservation_only_dates?: string[]
}
/** Path of a paged list that takes `month` ("YYYY-MM") and `status`. */
export const attendanceCalendarPath = (lesson: string | number) => `${path(lesson)}calendar/`
