import { isAttending } from '../../src/api/attendanceStates'
import { seoulTime } from '../../src/utils/dates'
import { fail } from '../core/errors'
import type { Call, Subsystem } from '../core/server'
import { attendance } from '../tables/attendance'
import { lessons } from '../tables/lessons'
import { members, attends } from '../tables/members'

/** Attendance that members record themselves at a kiosk, with their number. */
const routes: Subsystem = (on) => {
  on('POST /lesson/{id}/attendance/quick/', (call) => {
    const { name, entry } = visitOf(call)
    if (entry?.time && isAttending(entry.status)) fail(400, `${name}님은 이미 출석했습니다.`)
    const visit = { status: '출석' as const, time: now(call) }
    if (entry) Object.assign(entry, visit)
    else call.rows(attendance).add({ ...visit, ...keysOf(call), reason: '', leave_time: null })
    return { message: `${name}님 출석 처리되었습니다.` }
  })
  on('POST /lesson/{id}/attendance/quick-leave/', (call) => {
    const { name, entry } = visitOf(call)
    if (!entry?.time || !isAttending(entry.status)) return fail(400, `${name}님의 출석 기록이 없습니다.`)
    if (entry.leave_time) fail(400, `${name}님은 이미 하원했습니다.`)
    const { quick_leave_min_minutes = 0 } = call.rows(lessons).get(call.id)
    const possible = Date.parse(`${entry.time}+09:00`) + quick_leave_min_minutes * 60_000
    const remaining = Math.ceil((possible - call.world.now.getTime()) / 60_000)
    if (remaining > 0)
      fail(400, {
        detail: `${name}님은 아직 하원할 수 없습니다.`,
        available_at_label: seoulTime(new Date(possible)).slice(11, 16),
        remaining_minutes: remaining,
      })
    entry.leave_time = now(call)
    return { message: `${name}님 하원 처리되었습니다.` }
  })
}
const now = (call: Call) => seoulTime(call.world.now)
function memberOf(call: Call) {
  const member = call.rows(members).rows.find(({ member_id }) => String(member_id) === call.body.number)
  if (!member) return fail(404, '등록되지 않은 번호입니다.')
  return attends(call.id)(member) ? member : fail(400, `${member.name}님은 이 수업에 등록되어 있지 않습니다.`)
}
const keysOf = (call: Call) => ({
  date: call.world.today,
  member_id: memberOf(call).id,
  lesson_id: Number(call.id),
})
function visitOf(call: Call) {
  const keys = Object.entries(keysOf(call))
  const entry = call
    .rows(attendance)
    .rows.find((row) => keys.every(([key, value]) => row[key as keyof typeof row] === value))
  return { name: memberOf(call).name, entry }
}
export default routes
