import { lessonApplications } from '@/api/lessonApplications'
import { isOver, readLesson } from '@/api/lessons'
import type { MemberKey, MemberLessonSchedule } from '@/api/members'
import { readIfPossible } from '@/core/readIfPossible'
import { todayInSeoul } from '@/utils/dates'
import { sameKey } from '@/utils/sameKey'

/**
 * Returns the titles of those lessons in which a member who has left them still holds a place, because the sign-up is confirmed.
 * Lessons that can't be loaded are left out.
 */
export async function readKeptPlaces(center: string, member: MemberKey, left: MemberLessonSchedule[]) {
  const kept = await Promise.all(
    left.map(({ lesson_id: lesson }) =>
      readIfPossible((signal) => holdsPlace(center, member, lesson, signal)),
    ),
  )
  return left.flatMap(({ lesson_title }, at) => (kept[at] ? lesson_title : []))
}

async function holdsPlace(
  center: string,
  member: MemberKey,
  id: MemberLessonSchedule['lesson_id'],
  signal: AbortSignal,
) {
  const lesson = await readLesson(center, id, signal)
  const takesSignUps = lesson.registration_enabled || lesson.has_registrations
  if (!takesSignUps || isOver(lesson, todayInSeoul())) return false
  const signUps = await lessonApplications.registrations(center, id, signal)
  return signUps.some(({ member_id, status }) => sameKey(member_id, member) && status === 'confirmed')
}
