import { computed, shallowRef } from 'vue'
import { useRoute, useRouter, type RouteLocationNamedRaw } from 'vue-router'
import { carryLessonContext } from '@/utils/lessonTools'

/**
 * What a form has saved, and the page it leads on to: `run(() => saved.once(send), saved.show)`. That page takes the form's place, and
 * stays with the lesson on screen while the record belongs to it. Until it is there, which a lost connection can keep away,
 * another press only leads there. Make the fields `inert` while `isSaved`: what is typed then would be lost.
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
  const stored = shallowRef<{ record: Saved }>()
  const lessonQuery = () => ({
    ...keptQuery(),
    ...(options.lessonIds && carryLessonContext(route, options.lessonIds())),
  })
  return {
    isSaved: computed(() => !!stored.value),
    /** Sends, unless that has succeeded before. */
    once: async (send: () => Promise<Saved>) => (stored.value ? stored.value.record : send()),
    /** For a form that would check its fields first: `run(saved.again, saved.show)`. */
    again: async () => stored.value!.record,
    show,
    /** The form has begun anew. */
    forget: () => void (stored.value = undefined),
    /** Also for the way back without a save. */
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
