import { failureKind, isCancelled } from '@/core/errors'
import { ClientError } from '@/utils/clientError'
import { copyOf } from '@/utils/copyOf'
import { editedFields, isBlankOrMasked } from '@/utils/edits'
import { bareText } from '@/utils/isSavedAs'
import { isWordList, mergeValue, type MergeRule, type MergeRules } from '@/utils/mergeRecord'

/**
 * For a form whose server takes any save, also over a colleague's: the record is read anew right before each save, and only what
 * was edited in the form is laid over it.
 *
 * `rules` names the fields in which a colleague's words aren't written over in silence: the save is refused once and tells them,
 * the next one goes through. Lists of words or ids never ask: they get what either side has added, and lose what either has
 * removed. Other lists and objects are one value, unless their rule says how their parts are put together (`itemsBy`, `fieldsOf`).
 */
export function createRecordEdits<Input extends object>(
  readFailure: string,
  rules: Partial<MergeRules<Input>> | ((field: keyof Input) => MergeRule<any> | undefined) = {},
) {
  const ruleOf =
    typeof rules === 'function'
      ? rules
      : (field: keyof Input) => (rules as Partial<Record<keyof Input, MergeRule<any>>>)[field]
  /** Fields that were edited at any attempt to save: one without an answer may have changed the record, too. */
  const edited = new Set<keyof Input>()
  /** What earlier attempts had in the form, and what they sent. */
  const attempts: { form: Input; merged: Input }[] = []
  /** Values that count as no colleague's change: the form has sent them, or has told people of them. */
  const known = new Set<string>()
  return {
    layOver,
    sparing,
    clear,
    /** By any attempt to save so far. */
    hasEdited: (isMeant: (field: keyof Input) => boolean) => [...edited].some(isMeant),
  }

  function clear() {
    edited.clear()
    attempts.length = 0
    known.clear()
  }

  /**
   * The whole record to be saved. `before` is what the form began with. What `record` leaves undefined, because the server tells
   * this user nothing of it, stays away unless it was edited.
   */
  async function layOver(record: Promise<Input>, form: Input, before: Input): Promise<Input> {
    for (const field of editedFields(form, before)) edited.add(field)
    const present = (await readBeforeWrite(record, readFailure)) as Input
    const surprises = new Map<keyof Input, string[]>()
    const merged: Input = { ...present }
    for (const field of edited) {
      known.add(stateOf(form, field)).add(stateOf(before, field))
      const names: string[] = []
      const base = baseOf(field, present, form, before)
      merged[field] = mergeValue(present[field], form[field], base, ruleOf(field), (name) => names.push(name))
      if (names.length && !known.has(stateOf(present, field))) surprises.set(field, names)
    }
    for (const field of surprises.keys()) known.add(stateOf(present, field))
    if (surprises.size) throw new ClientError(surpriseText([...surprises.values()].flat()))
    for (const field of edited) known.add(stateOf(merged, field))
    attempts.push(copyOf({ form, merged }))
    return merged
  }

  /**
   * For a server that empties a field when it gets an empty text: leaves out of the whole record what is empty or masked
   * ("010-****-9474") in it, unless somebody has emptied or written it in the form.
   */
  async function sparing(...args: Parameters<typeof layOver>) {
    const merged: Input = await layOver(...args)
    const sent = Object.entries(merged).filter(
      ([field, value]) => edited.has(field as keyof Input) || !isBlankOrMasked(value),
    )
    return Object.fromEntries(sent) as Partial<Input>
  }

  /** What a field held before it was edited. Where an earlier attempt has arrived after all, that is what the form held then. */
  function baseOf(field: keyof Input, present: Input, form: Input, before: Input) {
    const arrived = attempts.findLast(({ merged }) => stateOf(merged, field) === stateOf(present, field))
    if (arrived) return arrived.form[field]
    const [mine, base] = [form[field], before[field]]
    if (!isWordList(mine) || !isWordList(base)) return base
    // A word that an earlier attempt has sent, and that was taken out since, may stand in the record because of this form.
    const sent = attempts.flatMap((attempt) => attempt.form[field] as typeof base)
    return [
      ...base,
      ...sent.filter((word) => !mine.includes(word) && !base.includes(word)),
    ] as (typeof before)[typeof field]
  }
}

const surpriseText = (names: string[]) =>
  `그사이 다른 곳에서 변경된 항목이 있습니다: ${[...new Set(names)].join(', ')}. 입력한 내용으로 바꾸려면 다시 저장해 주세요.`

/**
 * Two values are the same if they differ only in the order of a list, in what a server tidies in texts, or as empty and missing.
 */
function stateOf<Input extends object>(input: Input, field: keyof Input) {
  const value = input[field]
  return JSON.stringify([field, Array.isArray(value) ? value.map(bareState).sort() : bareState(value ?? '')])
}
const bareState = (value: unknown) =>
  JSON.stringify(value, (_key, part) => (typeof part === 'string' ? bareText(part) : part))

/** Nothing has been sent yet when this fails: nobody has to doubt the outcome of the write. */
export const readBeforeWrite = <Answer>(read: Promise<Answer>, failure: string) =>
  read.catch((cause): never => {
    const isUnclear = !isCancelled(cause) && failureKind(cause) === 'uncertain'
    throw isUnclear ? new ClientError(failure) : cause
  })
