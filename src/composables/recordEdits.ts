import { failureKind, isCancelled } from '@/core/errors'
import { ClientError } from '@/utils/clientError'
import { editedFields, mergeEdits } from '@/utils/edits'

/** For a save that replaces a whole record: what was not edited in the form is taken from the record as it is now. */
export function createRecordEdits<Input extends object>(readFailure: string) {
  /** At any attempt to save: one without an answer may have changed the record. */
  const edited = new Set<keyof Input>()
  return { layOver, clear: () => edited.clear() }

  /** `before` is what the form began with. */
  async function layOver(record: Promise<Input>, form: Input, before: Input) {
    for (const field of editedFields(form, before)) edited.add(field)
    return mergeEdits(await readBeforeWrite(record, readFailure), form, edited)
  }
}

/** Nothing has been sent yet when this fails: nobody has to doubt the outcome of the write. */
export const readBeforeWrite = <Answer>(read: Promise<Answer>, failure: string) =>
  read.catch((cause): never => {
    const isUnclear = !isCancelled(cause) && failureKind(cause) === 'uncertain'
    throw isUnclear ? new ClientError(failure) : cause
  })
