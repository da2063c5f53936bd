import { failureKind, isCancelled } from '@/core/errors'
import { ClientError } from '@/utils/clientError'
import { editedFields, mergeEdits } from '@/utils/edits'
import { bareText } from '@/utils/isSavedAs'

/** For a save that replaces a whole record: what was not edited in the form is taken from the record as it is now. */
export function createRecordEdits<Input extends object>(
  readFailure: string,
  /** Fields that somebody else's change does not leave in silence: it is told once, and the next save writes over it. */
  labels: Partial<Record<keyof Input, string>> | ((field: keyof Input) => string | undefined) = {},
) {
  const labelOf = typeof labels === 'function' ? labels : (field: keyof Input) => labels[field]
  /** At any attempt to save: one without an answer may have changed the record. */
  const edited = new Set<keyof Input>()
  /** Values that are no surprise in the record: this form has sent them, or has told of them. */
  const known = new Set<string>()
  return { layOver, clear }

  function clear() {
    edited.clear()
    known.clear()
  }

  /** `before` is what the form began with. */
  async function layOver(record: Promise<Input>, form: Input, before: Input) {
    for (const field of editedFields(form, before)) edited.add(field)
    const present = await readBeforeWrite(record, readFailure)
    tellSurprises(present, form, before)
    return mergeEdits(present, form, edited)
  }

  function tellSurprises(present: Input, form: Input, before: Input) {
    const fields = [...edited].filter(labelOf)
    for (const field of fields) known.add(stateOf(form, field)).add(stateOf(before, field))
    const surprises = fields.filter((field) => !known.has(stateOf(present, field)))
    for (const field of surprises) known.add(stateOf(present, field))
    if (!surprises.length) return
    const names = [...new Set(surprises.map(labelOf))].join(', ')
    throw new ClientError(
      `그사이 다른 곳에서 변경된 항목이 있습니다: ${names}. 입력한 내용으로 바꾸려면 다시 저장해 주세요.`,
    )
  }
}

/** The order of tags and the like says nothing, nor does what a server tidies in a text. */
function stateOf<Input extends object>(input: Input, field: keyof Input) {
  const value = input[field]
  return JSON.stringify([field, Array.isArray(value) ? value.map(bareState).sort() : bareState(value)])
}
const bareState = (value: unknown) =>
  JSON.stringify(value, (_key, part) => (typeof part === 'string' ? bareText(part) : part))

/** Nothing has been sent yet when this fails: nobody has to doubt the outcome of the write. */
export const readBeforeWrite = <Answer>(read: Promise<Answer>, failure: string) =>
  read.catch((cause): never => {
    const isUnclear = !isCancelled(cause) && failureKind(cause) === 'uncertain'
    throw isUnclear ? new ClientError(failure) : cause
  })
