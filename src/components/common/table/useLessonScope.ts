import { computed } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { readLessonTools } from '@/api/lessons'
import { useCenter } from '@/composables/useCenter'
import { useLessonNames } from '@/composables/useLessonNames'
import { useLoad } from '@/composables/useLoad'

/** Narrows an extension's list to the lesson in the address. Returns the filter chip and the props of `LessonScopeSelect`. */
export function useLessonScope(isOffered: () => boolean) {
  const center = useCenter()
  const route = useRoute()
  const router = useRouter()
  const lesson = computed(() => (isOffered() ? String(route.query.lesson_context ?? '') : ''))
  const lessons = useLoad({
    key: () => isOffered() && center,
    read: async (code, signal) => (await readLessonTools(code, signal)).lessons,
    failure: '수업 목록을 불러오지 못했습니다.',
  })
  const distinctName = useLessonNames(lessons.data)
  const choices = computed(() =>
    lessons.data.value?.map((one) => ({ value: String(one.id), label: distinctName(one) })),
  )
  const chips = computed(() => {
    if (!lesson.value) return []
    const title = choices.value?.find(({ value }) => value === lesson.value)?.label
    return [{ id: 'lesson-context', label: `수업: ${title || '선택한 수업'}`, clear: () => show('') }]
  })
  const select = computed(() => ({
    modelValue: lesson.value,
    options: choices.value,
    loading: lessons.loading.value,
    error: lessons.error.value,
    'onUpdate:modelValue': show,
    onRetry: lessons.reload,
  }))
  return { chips, select, reset: () => lesson.value && show('') }

  /** Changes the lesson in the address. The extension's layout then creates the screen again. */
  function show(id: string) {
    const { path, hash, query } = route
    void router.replace({ path, hash, query: { ...query, lesson_context: id } })
  }
}
