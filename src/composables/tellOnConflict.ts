import { isConflict } from '@/core/errors'

/**
 * Calls `tell` if a request fails because a colleague has changed the record. The record must be loaded again then, or every
 * further attempt would be refused.
 */
export function tellOnConflict<Answer>(answer: Promise<Answer>, tell: () => unknown) {
  return answer.catch(async (cause: unknown) => {
    if (isConflict(cause)) await tell()
    throw cause
  })
}
