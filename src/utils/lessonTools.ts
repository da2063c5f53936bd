import type { LocationQuery } from 'vue-router'
import { extensionIds, extensions } from './extensions'

/** The extensions whose records belong to lessons, in the order of their buttons; each can be opened for one lesson alone. */
export const lessonTools = extensionIds
  .flatMap((id) => {
    const { lesson, page: route, icon } = extensions[id]
    return lesson ? [{ id, route, icon, ...lesson }] : []
  })
  .sort((one, other) => one.place - other.place)

/** The query after a save: the tool stays with the lesson on screen as long as the record belongs to it. */
export function carryLessonContext(
  { query }: { query: LocationQuery },
  lessonIds: readonly (number | string)[],
) {
  const context = String(query.lesson_context ?? '')
  return { lesson_context: lessonIds.some((id) => String(id) === context) ? context : '' }
}
