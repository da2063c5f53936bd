/*
 * Turns the server's answer into rows and derives everything else from them: the filter choices,
 * the filtered `found` and, for members, the tag choices. `data` is the single source, so a
 * reload, `remove` and `setLeaveLimit` all reach the derived values by replacing it. The learning
 * tools load separately, with their own loading and error state.
 */
import { computed, onScopeDispose } from 'vue'
import { listLessons, readLessonTools } from '@/api/lessons'
import type { Tag } from '@/api/tags'
import { useListFilters, type ListFilter } from '@/composables/table/useListFilters'
import { useLoad } from '@/composables/useLoad'
import { useTagFilter } from '@/composables/useTagFilter'
import { listOf } from '@/utils/listOf'
import { useSignUpHours } from '../useSignUpHours'
import { heldDays, instructorsOfLessons, lessonRow, tagsOfLessons, type LessonRow } from './lessonRows'

/** Loads a centre's lessons, their filters and learning tools. For members, loads the lessons only. */
export function useLessonList(center: string, isMember: boolean) {
  const own = isMember ? '' : center
  /**
   * Identifies the loaded list. Increases with each load and when the page is left, so that results for an older list are
   * ignored.
   */
  let readings = 0
  onScopeDispose(() => readings++)
  const { data, loading, error, reload, refresh } = useLoad({
    key: center,
    read: async (code, signal) => {
      // Counted before the request starts, so a caller that compares numbers sees the old list as
      // outdated while the new one is still loading.
      readings++
      return listOf(await listLessons(code, signal)).map(lessonRow)
    },
    failure: '수업 목록을 불러오지 못했습니다.',
    showsServerReason: true,
  })
  const lessons = computed(() => data.value ?? [])
  if (isMember) useSignUpHours(() => lessons.value, refresh)
  const tools = useLoad({ key: own, read: readLessonTools, failure: '학습 기능을 불러오지 못했습니다.' })

  const { filter: tagFilter } = useTagFilter('lesson', own, '수업 태그를 불러오지 못했습니다.')
  const tagChoice = ({ id, name, color }: Tag) => ({ value: String(id), label: name, color })
  // Choices are functions over `lessons`, so they follow each load. For members, `choices` must
  // come after the spread `tagFilter` to replace the one in it.
  const filters = useListFilters('lesson-filters', {
    tags: {
      ...tagFilter,
      emptyText: '등록된 태그 없음',
      ...(isMember && { choices: () => tagsOfLessons(lessons.value).map(tagChoice) }),
      // Choice values are strings, so the ID is converted first: a tag with ID 7 matches '7'.
      matches: ({ tags }: LessonRow, chosen) => tags.some(({ id }) => String(id) === chosen),
    },
    days: {
      label: '수업 요일',
      several: true,
      choices: () => heldDays(lessons.value).map((day) => ({ label: day, value: day })),
      matches: ({ days }: LessonRow, chosen) => days.includes(chosen),
    },
    instructors: {
      label: '담당자',
      chipLabel: '강사',
      several: true,
      choices: () =>
        instructorsOfLessons(lessons.value).map(({ id, name }) => ({ label: name, value: String(id) })),
      // A lesson without an instructor list matches no chosen instructor.
      matches: ({ instructors }: LessonRow, chosen) =>
        instructors?.some(({ id }) => String(id) === chosen) ?? false,
    },
  } satisfies Record<string, ListFilter>)
  const found = computed(() => lessons.value.filter(filters.matches))

  return {
    lessons,
    found,
    loading,
    error,
    reload,
    remove,
    setLeaveLimit,
    // A function, because a plain number would stay at its value from setup.
    reading: () => readings,
    tools,
    filters,
  }

  /** Takes a deleted lesson off the list at once. */
  function remove(id: LessonRow['id']) {
    // Assigns a new array, which makes `lessons` and `found` recompute. `readings` stays the same,
    // as this isn't a load.
    data.value = lessons.value.filter((lesson) => lesson.id !== id)
  }

  function setLeaveLimit(id: LessonRow['id'], minutes: number) {
    // Copies just the matching row; the others keep their identity, and an unknown ID changes no
    // row.
    data.value = lessons.value.map((lesson) =>
      lesson.id === id ? { ...lesson, quick_leave_min_minutes: minutes } : lesson,
    )
  }
}
export type LessonList = ReturnType<typeof useLessonList>
