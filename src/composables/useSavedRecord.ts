import { computed, shallowRef } from 'vue'
import { useRoute, useRouter, type RouteLocationNamedRaw } from 'vue-router'
import { carryLessonContext } from '@/utils/lessonTools'

/**
 * Keeps the record that a form has saved and opens its page: `run(() => saved.once(send), saved.show)`. The page replaces the
 * form in the browser's history, and keeps the current lesson if the record belongs to it. If the page can't be loaded, pressing
 * the button again only opens it. Make the fields `inert` while `isSaved`: further input would be lost.
 */
export function useSavedRecord<Saved>(options: {
  /** `markSaved` of the form's leave guard. */
  markSaved: () => void
  /** Returns the ids of the lessons that the record belongs to. */
  lessonIds?: () => readonly (number | string)[]
  /** Returns the address of the record's page. Its query is kept. */
  page: (saved: Saved) => RouteLocationNamedRaw
  /** Names of other query parameters that are kept, such as "member". */
  keeps?: readonly string[]
}) {
  const route = useRoute()
  const router = useRouter()
  const stored = shallowRef<{ record: Saved }>()
  const lessonQuery = () => ({
    ...keptQuery(),
    ...(options.lessonIds && carryLessonContext(route, options.lessonIds())),
  })
  return {
    isSaved: computed(() => !!stored.value),
    /** Sends the record, unless it was already saved. */
    once: async (send: () => Promise<Saved>) => (stored.value ? stored.value.record : send()),
    /** Returns the saved record, for forms that would otherwise check their fields again: `run(saved.again, saved.show)`. */
    again: async () => stored.value!.record,
    show,
    /** Call this when the form starts with a new record. */
    forget: () => void (stored.value = undefined),
    /** Returns the query that keeps the current lesson. Also for leaving without saving. */
    lessonQuery,
  }

  async function show(record: Saved) {
    stored.value = { record }
    options.markSaved()
    const page = options.page(record)
    await router.push({ replace: true, ...page, query: { ...lessonQuery(), ...page.query } })
  }

  function keptQuery() {
    const kept = (options.keeps ?? []).filter((name) => route.query[name])
    return Object.fromEntries(kept.map((name) => [name, route.query[name]]))
  }
}
