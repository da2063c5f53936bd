import { failureKind, isCancelled } from '@/core/errors'
import { ClientError } from '@/utils/clientError'
import { copyOf } from '@/utils/copyOf'
import { editedFields, isBlankOrMasked } from '@/utils/edits'
import { bareText } from '@/utils/isSavedAs'
import { isWordList, mergeValue, type MergeRule, type MergeRules } from '@/utils/mergeRecord'

/**
 * Merges the edits of a form into the latest version of its record, for servers that don't detect conflicts. The record is loaded
 * again before each save, and only fields edited in the form are changed. `rules` names the fields whose changes by a colleague
 * must not be overwritten silently: the first save is refused and lists them, the next one goes through. Lists of words or ids
 * never cause this: additions and removals of both sides are merged. Other lists and objects count as one value, unless their
 * rule merges their parts (`itemsBy`, `fieldsOf`).
 */
export function createRecordEdits<Input extends object>(
  readFailure: string,
  rules: Partial<MergeRules<Input>> | ((field: keyof Input) => MergeRule<any> | undefined) = {},
) {
  const ruleOf =
    typeof rules === 'function'
      ? rules
      : (field: keyof Input) => (rules as Partial<Record<keyof Input, MergeRule<any>>>)[field]
  /** Fields edited in any attempt to save. An attempt without a response may have been saved. */
  const edited = new Set<keyof Input>()
  /** Earlier attempts to save: the form's values, and the record that was sent (`merged`). */
  const attempts: { form: Input; merged: Input }[] = []
  /** Values that don't count as a colleague's change: the form has sent them, or the user has been told about them. */
  const known = new Set<string>()
  return {
    mergeWhole,
    mergeWithoutBlanks,
    clear,
    /** Whether a field that `isMeant` accepts was edited in any attempt to save. */
    hasEdited: (isMeant: (field: keyof Input) => boolean) => [...edited].some(isMeant),
  }

  function clear() {
    edited.clear()
    attempts.length = 0
    known.clear()
  }

  /**
   * Returns the whole record to save. `before` holds the form's initial values. Fields that are `undefined` in `record`, because
   * the server hides them from this user, are left out unless they were edited.
   */
  async function mergeWhole(record: Promise<Input>, form: Input, before: Input): Promise<Input> {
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
   * Returns the record without empty or masked values ("010-****-9474"), unless the user has edited them. For servers that clear
   * a field when they receive an empty text.
   */
  async function mergeWithoutBlanks(...args: Parameters<typeof mergeWhole>) {
    const merged: Input = await mergeWhole(...args)
    const sent = Object.entries(merged).filter(
      ([field, value]) => edited.has(field as keyof Input) || !isBlankOrMasked(value),
    )
    return Object.fromEntries(sent) as Partial<Input>
  }

  /**
   * Returns the value that a field had before its edit: the form's initial value. If the server already has the result of an
   * earlier attempt to save, it is the value that the form had in that attempt.
   */
  function baseOf(field: keyof Input, present: Input, form: Input, before: Input) {
    const arrived = attempts.findLast(({ merged }) => stateOf(merged, field) === stateOf(present, field))
    if (arrived) return arrived.form[field]
    const [mine, base] = [form[field], before[field]]
    if (!isWordList(mine) || !isWordList(base)) return base
    // An earlier attempt to save may have stored a list entry, such as a tag, that the user has removed since. Count it as part of
    // the base, so that it is removed from the record, too.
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
 * Returns a text that is equal for two values that differ only in list order, in whitespace that servers trim, or in being empty
 * or missing.
 */
function stateOf<Input extends object>(input: Input, field: keyof Input) {
  const value = input[field]
  return JSON.stringify([field, Array.isArray(value) ? value.map(bareState).sort() : bareState(value ?? '')])
}
const bareState = (value: unknown) =>
  JSON.stringify(value, (_key, part) => (typeof part === 'string' ? bareText(part) : part))

/** Reports a failed load before a write as a plain failure: nothing has been sent, so the result of the write isn't in doubt. */
export const readBeforeWrite = <Answer>(read: Promise<Answer>, failure: string) =>
  read.catch((cause): never => {
    const isUnclear = !isCancelled(cause) && failureKind(cause) === 'uncertain'
    throw isUnclear ? new ClientError(failure) : cause
  })
