/** The states of a member's attendance on a day, in the order in which people choose them: the server's codes and labels. */
export const ATTENDANCE_STATES = {
  attendance: '출석',
  late: '지각',
  early_leave: '조퇴',
  absent: '결석',
} as const
export type AttendanceState = (typeof ATTENDANCE_STATES)[keyof typeof ATTENDANCE_STATES]

/** Whether the member came. A day without an entry, or with an unknown status, is neither attended nor missed. */
const CAME: Record<AttendanceState, boolean> = { 출석: true, 지각: true, 조퇴: true, 결석: false }
export const isAttending = (status?: string) => CAME[status as AttendanceState] === true
export const isAbsent = (status?: string) => CAME[status as AttendanceState] === false

/** Whether a make-up class can be registered for it. */
const CAN_BE_MADE_UP: Record<AttendanceState, boolean> = { 출석: false, 지각: false, 조퇴: false, 결석: true }
export const canBeMadeUp = (status?: string) => CAN_BE_MADE_UP[status as AttendanceState] === true
