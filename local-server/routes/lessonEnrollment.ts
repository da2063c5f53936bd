import type { LessonEnrollment } from '../../src/api/lessonEnrollment'
import type { MemberLessonSchedule } from '../../src/api/members'
import type { Call, Subsystem } from '../core/server'
import { lessons, weekOf } from '../tables/lessons'
import { members, shownMember } from '../tables/members'

/** Returns all members who can attend the lesson. Former members are included only if they are still in it. */
export function lessonCandidates(call: Call) {
  const show = shownMember(call)
  return call.rows(members).rows.flatMap((member) => {
    const entry = member.lesson_schedules.find(isFor(call.id))
    if (member.status === '이용종료' && !entry) return []
    const { id, name, photo_url, tags_detail } = show(member)
    const { attendance_days = [], time_slot_map = {} } = entry ?? {}
    return { id, name, photo_url, tags_detail, attendance_days, time_slot_map }
  })
}

const routes: Subsystem = (on) => {
  on('PUT /lesson/{id}/members/schedule/', (call) => {
    const lesson = call.rows(lessons).get(call.id)
    for (const { member_id, attendance_days, time_slot_map } of call.body as LessonEnrollment[]) {
      const { lesson_schedules: entries } = call.rows(members).get(member_id)
      const at = entries.findIndex(isFor(call.id))
      // Members who come by reservation have no weekdays. An empty week must not remove them.
      if (!attendance_days.length && entries[at]?.attendance_days.length === 0) continue
      const entry = {
        lesson_id: lesson.id,
        lesson_title: lesson.title,
        lesson_days: weekOf(lesson),
        lesson_times: lesson.lesson_times ?? [],
        attendance_days,
        time_slot_map,
      }
      entries.splice(
        at < 0 ? entries.length : at,
        Number(at >= 0),
        ...(attendance_days.length ? [entry] : []),
      )
    }
  })
}
const isFor = (lesson: string) => (entry: MemberLessonSchedule) => String(entry.lesson_id) === lesson
export default routes
