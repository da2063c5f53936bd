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
  /** Of a record that belongs to lessons. */
  lessonIds?: () => readonly (number | string)[]
  /** What it brings of a query of its own goes along. */
  page: (saved: Saved) => RouteLocationNamedRaw
  /** What else of the form's own query goes along, such as "member". */
  keeps?: readonly string[]
}) {
  const route = useRoute()
  const router = useRouter()
  const record = shallowRef<Saved>()
  const lessonQuery = () => ({
    ...keptQuery(),
    ...(options.lessonIds && carryLessonContext(route, options.lessonIds())),
  })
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
    const page = options.page(saved)
    await router.push({ replace: true, ...page, query: { ...lessonQuery(), ...page.query } })
  }

  function keptQuery() {
    const kept = (options.keeps ?? []).filter((name) => route.query[name])
    return Object.fromEntries(kept.map((name) => [name, route.query[name]]))
  }
}
