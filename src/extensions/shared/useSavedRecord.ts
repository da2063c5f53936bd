import { computed, shallowRef } from 'vue'
import { useRoute, useRouter, type RouteLocationNamedRaw } from 'vue-router'
import { carryLessonContext } from '@/utils/lessonTools'

/**
 * What a form has saved: its page takes the form's place, and stays with the lesson on screen while the record belongs to it.
 * Until that page is there, which a lost connection can keep away, another press only leads there. Make the fields `inert` while
 * `isSaved`: what is typed then would be lost.
 */
export function useSavedRecord<Saved>(options: {
  /** Of the form's leave guard. */
  markSaved: () => void
  lessonIds: () => readonly (number | string)[]
  page: (saved: Saved) => RouteLocationNamedRaw
}) {
  const route = useRoute()
  const router = useRouter()
  const record = shallowRef<Saved>()
  const lessonQuery = () => carryLessonContext(route, options.lessonIds())
  return {
    isSaved: computed(() => record.value !== undefined),
    show,
    /** The form has begun anew. */
    forget: () => void (record.value = undefined),
    /** Also for the way back without a save. */
    lessonQuery,
  }

  async function show(saved = record.value!) {
    record.value = saved
    options.markSaved()
    await router.push({ replace: true, ...options.page(saved), query: lessonQuery() })
  }
}
