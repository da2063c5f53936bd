import type { MemberKey } from '@/api/members'
import { daysLater } from '@/utils/dates'
import { clockTime } from './attendanceMonth'
import { isAttending } from '@/api/attendanceStates'

/** A member's attendance on one date, as the monthly table hands it to the dialog that corrects it. */
export interface OpenedRecord {
  memberId: MemberKey
  memberName: string
  date: string
  status?: string
  /** "HH:mm" or a date with time. */
  time?: string | null
  leave_time?: string | null
  reason?: string | null
}

export function recordForm(record: Omit<OpenedRecord, 'memberId' | 'memberName'>) {
  return {
    date: record.date,
    status: record.status || '미선택',
    time: timeOfDay(record.time),
    leave_time: timeOfDay(record.leave_time),
    reason: record.reason ?? '',
  }
}
const timeOfDay = (value?: string | null) => (/^\d\d:\d\d$/.test(value ?? '') ? value! : clockTime(value))

type Times = Pick<ReturnType<typeof recordForm>, 'time' | 'leave_time'>
/**
 * Longest stay. A departure that is earlier than the arrival counts as the next day, unless the stay would be longer than
 * this.
 */
const LONGEST_STAY_HOURS = 12
const leavesNextDay = ({ time, leave_time }: Times) => !!time && !!leave_time && leave_time < time
const hoursOf = (time: string) => Number(time.slice(0, 2)) + Number(time.slice(3)) / 60

/** Returns an error message, or an empty string if the times are valid. */
export const departureProblem = (times: Times) =>
  leavesNextDay(times) && hoursOf(times.leave_time) + 24 - hoursOf(times.time) > LONGEST_STAY_HOURS
    ? '하원 시간은 출석 시간보다 빠를 수 없습니다.'
    : ''

/** Returns the record to save. Times are in the centre's local time, "YYYY-MM-DDTHH:mm:00". */
export function recordEdit(form: ReturnType<typeof recordForm>) {
  // An absent member has no times, even if some were recorded before.
  const moment = (time: string, day = form.date) =>
    day && time && isAttending(form.status) ? `${day}T${time}:00` : null
  const lastDay = form.date && leavesNextDay(form) ? daysLater(form.date, 1) : form.date
  const { status, time, leave_time, reason } = form
  return { status, reason, time: moment(time), leave_time: moment(leave_time, lastDay) }
}
