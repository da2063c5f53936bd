import { ATTENDANCE_STATES } from '@/api/attendanceStates'

export const ATTENDANCE_CODES = { ...ATTENDANCE_STATES, unselected: '미선택' } as const
export type AttendanceCode = keyof typeof ATTENDANCE_CODES

const codes = Object.keys(ATTENDANCE_CODES) as AttendanceCode[]
/** The server's names for a status that are shown as its label. */
const CODES = new Map<string, AttendanceCode>([
  ...codes.flatMap((code) => [[code, code] as const, [ATTENDANCE_CODES[code], code] as const]),
  ['present', 'attendance'],
  ['early-leave', 'early_leave'],
])
/** Further names for a status, which are shown unchanged. */
const UNLABELED = new Map<string, AttendanceCode>([
  ['attend', 'attendance'],
  ['tardy', 'late'],
  ['leave_early', 'early_leave'],
])
const textOf = (value: unknown) => String(value ?? '').trim()

/** Returns the label of a status. Unknown values are returned unchanged. */
export function attendanceStatusLabel(value: unknown): string {
  const text = textOf(value)
  const code = CODES.get(text || 'unselected')
  return code ? ATTENDANCE_CODES[code] : text
}
export function attendanceStatusCode(value: unknown): AttendanceCode {
  const name = textOf(value).toLowerCase()
  return CODES.get(name) ?? UNLABELED.get(name) ?? 'unselected'
}
