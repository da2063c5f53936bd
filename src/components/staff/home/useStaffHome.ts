import { computed } from 'vue'
import { isOver, listAttendanceLessons, listOwnLessons, type Lesson } from '@/api/lessons'
import { listEvents } from '@/api/schedule'
import { eventsOn } from '@/api/schedulePresentation'
import { useLoad } from '@/composables/useLoad'
import { useToday } from '@/composables/useToday'
import type { useStaffAccess } from '@/core/center/staffAccess'

/** A lesson and the employee's permissions for it. */
export interface OwnLesson extends Pick<Lesson, 'id' | 'title'> {
  canLesson: boolean
  canAttendance: boolean
}

/** Merges both lists without duplicates, in the order of `own`. Lessons that have ended are left out. */
export function mergeLessons(own: Lesson[], attended: Lesson[], today: string): OwnLesson[] {
  const merged = new Map<string, OwnLesson>()
  for (const { id, title } of own)
    merged.set(String(id), { id, title, canLesson: true, canAttendance: false })
  for (const { id, title } of attended) {
    const known = merged.get(String(id))
    if (known) known.canAttendance = true
    else merged.set(String(id), { id, title, canLesson: false, canAttendance: true })
  }
  for (const lesson of [...own, ...attended]) if (isOver(lesson, today)) merged.delete(String(lesson.id))
  return [...merged.values()]
}

/** Loads an employee's lessons and events as far as the permissions allow, and again when these change. */
export function useStaffHome(center: string, access: ReturnType<typeof useStaffAccess>) {
  const revision = () => String(access.data.value?.revision ?? JSON.stringify(access.data.value))
  const [sees, takes] = [() => access.can('lessons'), () => access.can('attendance')]
  const today = useToday()
  const lessons = useLoad({
    key: () => (sees() || takes()) && ([today.value, revision(), sees(), takes()] as const),
    read: async ([day, , hasLessons, hasAttendance], signal) => {
      const [own, attended] = await Promise.all([
        hasLessons ? listOwnLessons(center, signal) : [],
        hasAttendance ? listAttendanceLessons(center, signal) : [],
      ])
      return mergeLessons(own, attended, day)
    },
    failure: '수업',
  })
  const events = useLoad({
    key: () => access.can('schedule') && ([today.value, revision()] as const),
    read: async ([day], signal) => eventsOn(day, await listEvents(center, day, day, signal)),
    failure: '오늘 일정',
  })

  const lessonsTitle = computed(() => {
    if (!sees()) return '출결'
    return access.scope('lessons') === 'assigned' ? '담당 수업' : '수업 현황'
  })
  const noLessons = computed(() =>
    access.scope(sees() ? 'lessons' : 'attendance') === 'assigned'
      ? '담당하는 수업이 없습니다. 관리자에게 수업 담당 배정을 요청해 주세요.'
      : '수업 없음',
  )
  return { lessons, events, lessonsTitle, noLessons }
}
