import type { AttendanceCalendarRow, AttendanceCalendarSummary } from '../../src/api/attendance'
import { ATTENDANCE_STATES, type AttendanceState } from '../../src/api/attendanceStates'
import { withoutRemovedTimes } from '../../src/api/lessonWeek'
import { weekdayOf } from '../../src/utils/dates'
import { labelIn } from '../../src/utils/labelIn'
import type { Call, Subsystem } from '../core/server'
import { Table } from '../core/store'
import { attendance, expectedMembers, reservedTimes } from '../tables/attendance'
import { isHeldBy, lessons } from '../tables/lessons'
import { membersOf } from '../tables/members'

const COUNTS: Record<AttendanceState, string> = {
  출석: 'present_count',
  지각: 'late_count',
  조퇴: 'early_leave_count',
  결석: 'absent_count',
}

const routes: Subsystem = (on) => {
  /** Returns the attendance of a lesson's members in a month, by date. */
  on('GET /lesson/{id}/attendance/calendar/', (call) => {
    const { makeup } = call.rows(lessons).get(call.id).operations
    const days = daysOf(call.query.get('month')!)
    const reserved = reservedTimes(call, call.id)
    const reservedDays = [...reserved.values()].flatMap(Object.keys).filter((day) => days.includes(day))
    const entries = call
      .rows(attendance)
      .rows.filter(({ lesson_id, date }) => String(lesson_id) === call.id && days.includes(date))
    const byMember = new Map<number, typeof entries>()
    for (const entry of entries)
      byMember.set(entry.member_id, [...(byMember.get(entry.member_id) ?? []), entry])
    const rows = expectedMembers(call, call.id, (day) => days.includes(day)).map(
      ({ id, name, member_id }) => {
        const own = byMember.get(id) ?? []
        const by = (pick: (entry: (typeof own)[number]) => string | null | undefined) =>
          Object.fromEntries(own.filter(pick).map((entry) => [entry.date, pick(entry)]))
        const records = by(({ status }) => (status === '미선택' ? null : status))
        const count = (wanted: string) => Object.values(records).filter((status) => status === wanted).length
        return {
          id,
          member_id: id,
          member_name: name,
          ...(call.query.get('projection') === 'cards' && { member_number: String(member_id) }),
          records,
          attendance_times: by(({ time }) => time),
          leave_times: by(({ leave_time }) => leave_time),
          reasons: by(({ reason }) => reason),
          reservation_dates: reserved.get(id) ?? {},
          ...Object.fromEntries(Object.entries(COUNTS).map(([status, key]) => [key, count(status)])),
        } satisfies AttendanceCalendarRow & { id: number }
      },
    )
    const summary: AttendanceCalendarSummary = {
      dates: datesOf(call, days, [...reservedDays, ...entries.map(({ date }) => date)]),
      makeup_enabled: makeup.enabled,
      has_makeup_history: makeup.has_history,
      reservation_only_dates: [...new Set(reservedDays)],
    }
    const page = new Table(rows).page(call.query, {
      search: ['member_name'],
      filters: {
        status: (row, value) => Object.values(row.records).includes(labelIn(ATTENDANCE_STATES, value)),
      },
    })
    return { ...page, ...summary }
  })
}

function daysOf(month: string) {
  const [year, number] = month.split('-').map(Number) as [number, number]
  const last = new Date(Date.UTC(year, number, 0)).getUTCDate()
  return Array.from({ length: last }, (_, index) => `${month}-${String(index + 1).padStart(2, '0')}`)
}

/** Returns the dates of a month on which members are expected or something was recorded. */
function datesOf(call: Call, days: string[], others: string[]) {
  const weeks = membersOf(call, call.id).flatMap(({ lesson_schedules }) =>
    lesson_schedules.filter((one) => String(one.lesson_id) === call.id),
  )
  const lesson = call.rows(lessons).get(call.id)
  const weekdays = new Set(weeks.flatMap((one) => one.attendance_days))
  const present = new Set(weeks.flatMap((one) => withoutRemovedTimes(one, lesson).attendance_days))
  const isHeld = (day: string) =>
    (day < call.world.today ? weekdays : present).has(weekdayOf(day)) && isHeldBy(lesson, day)
  return days.filter((day) => isHeld(day) || others.includes(day))
}
export default routes
