import type { LocationQuery } from 'vue-router'
import { extensionIds, extensions } from './extensions'

/** The extensions whose records belong to lessons, in the order of their buttons; each can be opened for one lesson alone. */
export const lessonTools = extensionIds
  .flatMap((id) => {
    const { lesson, page: route, icon } = extensions[id]
    return lesson ? [{ id, route, icon, ...lesson }] : []
  })
  .sort((one, other) => one.place - other.place)

/** Returns the query for the page after a save. It keeps the current lesson if the record belongs to it. */
export function carryLessonContext(
  { query }: { query: LocationQuery },
  lessonIds: readonly (number | string)[],
) {
  const context = String(query.lesson_context ?? '')
  return { lesson_context: lessonIds.some((id) => String(id) === context) ? context : '' }
}
