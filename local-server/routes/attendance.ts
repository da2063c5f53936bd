import type {
  AttendanceChange,
  AttendanceRoster,
  AttendanceStatus,
  MemberLessonAttendance,
} from '../../src/api/attendance'
import { isAttending } from '../../src/api/attendanceStates'
import type { MemberKey } from '../../src/api/members'
import { withoutRemovedTimes } from '../../src/api/lessonWeek'
import { weekdayOf } from '../../src/utils/dates'
import type { Call, Subsystem } from '../core/server'
import { attendance, expectedMembers, reservedTimes } from '../tables/attendance'
import { isHeldBy, lessons } from '../tables/lessons'
import { members } from '../tables/members'
import { tellGuardians } from '../tables/messages'
import { settleUse } from './reservations'

const routes: Subsystem = (on) => {
  on('GET /lesson/attendance/member/{id}/', (call): MemberLessonAttendance[] => {
    const own = call.rows(attendance).rows.filter((row) => String(row.member_id) === call.id)
    return call
      .rows(lessons)
      .rows.map(({ id, title }) => ({
        id,
        title,
        attendance: own.filter((row) => row.lesson_id === id),
      }))
      .filter((lesson) => lesson.attendance.length)
  })

  /** Returns the members who are expected on a day, each with the recorded attendance, if any. */
  on('GET /lesson/{id}/attendance/', (call): AttendanceRoster => {
    const date = call.query.get('attendance_date')!
    const lesson = call.rows(lessons).get(call.id)
    // Former members aren't expected any more, but their recorded attendance stays.
    const comers = expectedMembers(call, call.id, (day) => day === date).filter(
      ({ id, status, end_day }) => status !== '이용종료' || end_day! >= date || entryOf(call, id, date),
    )
    return {
      lesson: lesson.title,
      records: comers.map(({ id, name, status, lesson_schedules }) => {
        const reserved = reservedTimes(call, call.id).get(id)?.[date]
        const stored = lesson_schedules.find((one) => String(one.lesson_id) === call.id)
        const own = stored && date >= call.world.today ? withoutRemovedTimes(stored, lesson) : stored
        const { attendance_days, time_slot_map } = reserved
          ? { attendance_days: [weekdayOf(date)], time_slot_map: { [weekdayOf(date)]: reserved } }
          : // Paused members, and members of a lesson that isn't held then, aren't expected, but can be marked as present.
            {
              attendance_days: status === '일시중지' || !isHeldBy(lesson, date) ? [] : own?.attendance_days,
              time_slot_map: own?.time_slot_map,
            }
        const entry = entryOf(call, id, date)
        return {
          date,
          member_id: id,
          member_name: name,
          attendance_days,
          time_slot_map,
          ...(entry ?? NO_ENTRY),
        }
      }),
    }
  })
  on('POST /lesson/{id}/attendance/', (call) => {
    const { date, records } = call.body as { date: string; records: AttendanceChange[] }
    const rows = call.rows(attendance)
    const changed_to_present_ids: MemberKey[] = []
    for (const { member_id, ...change } of records) {
      const known = entryOf(call, member_id, date)
      if (isAttending(change.status) && !isAttending(known?.status)) changed_to_present_ids.push(member_id)
      const entry = { ...change, status: change.status as AttendanceStatus }
      if (known) Object.assign(known, entry)
      else rows.add({ ...NO_ENTRY, ...entry, date, member_id: Number(member_id), lesson_id: Number(call.id) })
      settleUse(call, { member_id, date, status: change.status })
    }
    return { changed_to_present_ids }
  })
  /** Records the departure of members who are still there. The response also says when the others left. */
  on('POST /lesson/{id}/attendance/leave/', (call) => {
    const { date, records } = call.body as { date: string; records: { member_id: MemberKey }[] }
    const entries = records.flatMap(({ member_id }) => entryOf(call, member_id, date) ?? [])
    const leaving = entries.filter(({ leave_time }) => !leave_time)
    for (const entry of leaving) entry.leave_time = call.world.now.toISOString()
    return {
      changed_to_leave_ids: leaving.map(({ member_id }) => member_id),
      leave_times: Object.fromEntries(entries.map(({ member_id, leave_time }) => [member_id, leave_time])),
    }
  })
  /** Notifies the guardians. The notice for the second member always fails, so that the client's error can be tried. */
  on('POST /lesson/{id}/attendance/notify', (call) => ({
    results: (call.body.member_ids as MemberKey[]).map((id, index) => {
      const message = index === 1 ? '등록된 연락처가 없습니다.' : ''
      tellGuardians(call, Number(id), call.body.alert_type === 'LEAVE' ? 'leave' : 'attendance', message)
      return { member: call.rows(members).get(id).name, success: !message, message }
    }),
  }))
}
const NO_ENTRY = { status: '미선택' as AttendanceStatus, reason: '', time: null, leave_time: null }
const entryOf = (call: Call, member: unknown, date: string) =>
  call
    .rows(attendance)
    .rows.find(
      (row) =>
        row.date === date && String(row.member_id) === String(member) && String(row.lesson_id) === call.id,
    )
export default routes
