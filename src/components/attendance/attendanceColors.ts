import type { AttendanceState } from '@/api/attendanceStates'

/** The colours of attendance in calendars and monthly tables, in the order of their legend. */
export const ATTENDANCE_COLORS = {
  출석: 'success',
  지각: 'warning',
  조퇴: 'info',
  결석: 'error',
} as const satisfies Record<AttendanceState, string>

export const attendanceColor = (status: string) =>
  ATTENDANCE_COLORS[status as keyof typeof ATTENDANCE_COLORS] ?? 'neutral'
