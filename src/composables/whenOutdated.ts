import { isConflict } from '@/core/errors'

/**
 * For a request with the revision of a record that somebody else holds: once a colleague has changed it, every further attempt
 * would be refused. So its owner hears of it at once, and can read it while the dialog still tells why.
 */
export function whenOutdated<Answer>(answer: Promise<Answer>, tell: () => unknown) {
  return answer.catch(async (cause: unknown) => {
    if (isConflict(cause)) await tell()
    throw cause
  })
}
