import type { AttendanceRecord } from '../../src/api/attendance'
import { weekdayOf } from '../../src/utils/dates'
import type { Sample } from '../core/sample'
import type { Call } from '../core/server'
import { table } from '../core/store'
import { lessons } from './lessons'
import { members, type MemberRecord } from './members'
import { bookings, slots } from './reservations'

type AttendanceRow = AttendanceRecord & { id: number; member_id: number; lesson_id: number }

const DAYS = 120
const USUAL = ['출석', '출석', '출석', '출석', '출석', '지각', '조퇴', '결석', '미선택'] as const
const REASONS = ['병원 진료', '감기 기운이 있어 다음 주 화요일에 다시 확인하기로 어머니와 통화했습니다.', '']

/** Adds minutes to a time on a date. Returns a local time without a zone. */
const wallClock = (date: string, time: string, minutes: number) =>
  new Date(Date.parse(`${date}T${time}:00Z`) + minutes * 60_000).toISOString().slice(0, 19)

function visit(make: Sample, date: string, start: string): AttendanceRecord {
  const status = make.pick(USUAL)
  if (status === '결석') return { date, status, reason: make.pick(REASONS), time: null, leave_time: null }
  if (status === '미선택') return { date, status, reason: '', time: null, leave_time: null }
  const late = status === '지각' ? make.int(5, 25) : -make.int(0, 9)
  const stay = status === '조퇴' ? 30 : 60
  const end = wallClock(date, start, stay)
  return {
    date,
    status,
    reason: status === '출석' ? '' : make.pick(REASONS),
    time: wallClock(date, start, late),
    // Departures come as wall-clock time and as instants; some were never recorded.
    leave_time: make.pick([end, `${end}+09:00`, null]),
  }
}

/** Returns four months of a member's attendance, on the member's own lesson days. */
function visits(make: Sample, member: MemberRecord) {
  const days = Array.from({ length: DAYS }, (_, index) => make.day(index + 1 - DAYS)).filter(
    (date) => date >= member.start_day! && date <= (member.end_day ?? make.today),
  )
  return member.lesson_schedules.flatMap(({ lesson_id, attendance_days, time_slot_map }) =>
    days.flatMap((date) => {
      const weekday = weekdayOf(date)
      if (!attendance_days.includes(weekday)) return []
      const start = time_slot_map[weekday] || '10:00'
      return { ...visit(make, date, start), member_id: member.id, lesson_id: Number(lesson_id) }
    }),
  )
}
export const attendance = table<AttendanceRow>('attendance', (make) =>
  make
    .rows(members)
    .rows.flatMap((member) => visits(make, member))
    .map((row, index) => ({ ...row, id: index + 1 })),
)

/** The times that a lesson's members have reserved, by member and date: "18:00". */
export function reservedTimes(call: Call, lesson: string) {
  const times = new Map<number, Record<string, string>>()
  for (const { slot_id, member_id, status } of call.rows(bookings).rows) {
    const { lesson_id, date, start_time } = call.rows(slots).get(slot_id)
    if (String(lesson_id) !== lesson || status === 'cancelled') continue
    times.set(member_id, { ...times.get(member_id), [date]: start_time })
  }
  return times
}
/**
 * Returns the members of a lesson on some dates: those with weekdays in it or a reservation, and everybody whose attendance was
 * recorded. In lessons with reservations, members without weekdays come only if they have reserved.
 */
export function expectedMembers(call: Call, lesson: string, isOn: (date: string) => boolean) {
  const reserved = reservedTimes(call, lesson)
  const isReserving = call.rows(lessons).get(lesson).operations.reservation.enabled
  const recorded = new Set(
    call
      .rows(attendance)
      .rows.filter((row) => String(row.lesson_id) === lesson && isOn(row.date))
      .map(({ member_id }) => member_id),
  )
  return call.rows(members).rows.filter(({ id, lesson_schedules }) => {
    const own = lesson_schedules.find(({ lesson_id }) => String(lesson_id) === lesson)
    return (
      (own && (!isReserving || own.attendance_days.length)) ||
      recorded.has(id) ||
      Object.keys(reserved.get(id) ?? {}).some(isOn)
    )
  })
}
