/*
 * Answers a request for one member's attendance, grouped by lesson, from generated sample rows; an
 * id without a row gets an empty list.
 */
import type { Sample } from '../core/sample'
import type { Subsystem } from '../core/server'
import { table } from '../core/store'

/**
 * Days that draw the empty status are filtered out, so the result can hold fewer than 60.
 */
const attended = (make: Sample) =>
  make
    .list(60, (day) => ({
      day: make.day(-day),
      status: make.pick(['', '출석', '출석', '출석', '지각', '조퇴', '결석']),
    }))
    .filter(({ status }) => status)
    .map(({ day, status }) => ({
      date: day,
      status,
      time: status === '결석' ? null : '17:02',
      leave_time: status === '조퇴' ? '17:30' : null,
      reason: status === '결석' ? '가족 여행' : '',
    }))
/**
 * The slice varies the number of lessons: id 3 has none, id 4 one, id 5 both.
 */
const attendance = table('member attendance', (make) =>
  make.list(40, (id) => ({
    id,
    lessons: [
      { id: 1, title: '유아부' },
      { id: 2, title: '초등부' },
    ]
      .slice(0, id % 3)
      .map((lesson) => ({ ...lesson, attendance: attended(make) })),
  })),
)

/** What the other areas keep of one member. */
const routes: Subsystem = (on) => {
  on(
    'GET /lesson/attendance/member/{id}/',
    (call) => call.rows(attendance).rows.find(({ id }) => String(id) === call.id)?.lessons ?? [],
  )
}
export default routes
