import { listOf } from '@/utils/listOf'
import type { MemberKey } from './members'
import { request } from './request'

/** Sent and kept as its Korean label. 미선택 is a day without an entry, not an absence. */
export type AttendanceStatus = '출석' | '지각' | '조퇴' | '결석' | '미선택'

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
