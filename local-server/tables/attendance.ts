import type { AttendanceRecord } from '../../src/api/attendance'
import type { Sample } from '../core/sample'
import { table } from '../core/store'
import { members, type MemberRecord } from './members'

type AttendanceRow = AttendanceRecord & { id: number; member_id: number; lesson_id: number }

const DAYS = 120
const USUAL = ['출석', '출석', '출석', '출석', '출석', '지각', '조퇴', '결석', '미선택'] as const
const REASONS = ['병원 진료', '감기로 결석합니다. 다음 주 화요일에 보강하기로 어머니와 통화했습니다.', '']

/** "HH:mm" and some minutes, as the centre's wall clock on that day. */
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

/** Four months of the members' own lesson days. */
function visits(make: Sample, member: MemberRecord) {
  const days = Array.from({ length: DAYS }, (_, index) => make.day(index + 1 - DAYS)).filter(
    (date) => date >= member.start_day! && date <= (member.end_day ?? make.today),
  )
  return member.lesson_schedules.flatMap(({ lesson_id, attendance_days, time_slot_map }) =>
    days.flatMap((date) => {
      const weekday = '일월화수목금토'[new Date(date).getUTCDay()]!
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
