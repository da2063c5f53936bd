import type { AttendanceStatus } from '@/api/attendance'

export const ATTENDANCE_CODES = {
  attendance: '출석',
  late: '지각',
  early_leave: '조퇴',
  absent: '결석',
  unselected: '미선택',
} as const satisfies Record<string, AttendanceStatus>
export type AttendanceCode = keyof typeof ATTENDANCE_CODES

const LABELS: Record<string, AttendanceStatus> = {
  '': '미선택',
  attendance: '출석',
  present: '출석',
  출석: '출석',
  late: '지각',
  지각: '지각',
  early_leave: '조퇴',
  'early-leave': '조퇴',
  조퇴: '조퇴',
  absent: '결석',
  결석: '결석',
  unselected: '미선택',
  미선택: '미선택',
}
const CODES: Record<string, AttendanceCode> = {
  출석: 'attendance',
  attendance: 'attendance',
  present: 'attendance',
  attend: 'attendance',
  지각: 'late',
  late: 'late',
  tardy: 'late',
  조퇴: 'early_leave',
  early_leave: 'early_leave',
  'early-leave': 'early_leave',
  leave_early: 'early_leave',
  결석: 'absent',
  absent: 'absent',
}
const textOf = (value: unknown) => String(value ?? '').trim()

/** Returns the label of a status. Unknown values are returned unchanged. */
export const attendanceStatusLabel = (value: unknown): string => LABELS[textOf(value)] ?? textOf(value)
export const attendanceStatusCode = (value: unknown): AttendanceCode =>
  CODES[textOf(value).toLowerCase()] ?? 'unselected'
