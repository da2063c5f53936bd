/** The states of a member's attendance on a day, in the order in which people choose them: the server's codes and labels. */
export const ATTENDANCE_STATES = {
  attendance: '출석',
  late: '지각',
  early_leave: '조퇴',
  absent: '결석',
} as const
export type AttendanceState = (typeof ATTENDANCE_STATES)[keyof typeof ATTENDANCE_STATES]

const ABSENT: AttendanceState[] = ['결석']
/** Whether a member with this status came. */
export const isAttending = (status?: string) =>
  Object.values(ATTENDANCE_STATES).some((state) => state === status && !ABSENT.includes(state))
