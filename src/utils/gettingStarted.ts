type Query = Record<string, unknown>

/** The screen was opened from the guided start and leads back to it. */
export const isGettingStartedQuery = (query: Query) => query.getting_started === '1'

/** The lesson that a new member is to join; empty when the address names none. */
export function readGettingStartedLessonId({ lesson_id: id }: Query): string {
  const isKey = typeof id === 'string' && /^[1-9]\d*$/.test(id) && Number.isSafeInteger(Number(id))
  return isKey ? id : ''
}
