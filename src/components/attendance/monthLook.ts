import type { AttendanceState } from '@/api/attendanceStates'

// Full class names, so that Tailwind finds them. Plain classes are fast enough for thousands of cells.
const FILLS: Record<AttendanceState, string> = {
  출석: 'bg-success/10 text-success',
  지각: 'bg-warning/10 text-warning',
  조퇴: 'bg-info/10 text-info',
  결석: 'bg-error/10 text-error',
}
export const statusFill = (status: string) => FILLS[status as AttendanceState] ?? ''
