import type { MemberLessonAttendance } from '../../src/api/attendance'
import type { Subsystem } from '../core/server'
import { attendance } from '../tables/attendance'
import { lessons } from '../tables/lessons'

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
}
export default routes
