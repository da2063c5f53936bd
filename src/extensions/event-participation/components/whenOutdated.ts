import { failureKind } from '@/core/errors'

/**
 * For a write with the revision of a record that the owner holds: once a colleague has changed it, every further attempt would be
 * refused. So the owner reads it at once, while the dialog still tells why.
 */
export function whenOutdated<Answer>(answer: Promise<Answer>, read: () => unknown) {
  return answer.catch(async (cause: unknown) => {
    if (failureKind(cause) === 'conflict') await read()
    throw cause
  })
}
