import { copyOf } from './copyOf'
import { editedFields } from './edits'
import { isSavedAs } from './isSavedAs'
import { sameValue } from './sameValue'
import { textLines } from './textLines'

/** Called with the name of each field that two people have changed differently: only one of the values can stay. */
type Contest = (name: string) => void
/** Merges two versions of a value. Called only if both people have changed it since `base`. */
type Merge<Value> = (latest: Value, mine: Value, base: Value, contest: Contest) => Value
/**
 * Rule for a field that two people have changed. A function merges the values. A text keeps the form's value
 * and names the field in a warning; '' gives no warning.
 */
export type MergeRule<Value> = string | Merge<NonNullable<Value>>
/** Rules by field. Booleans need none: if two people have changed one, both have set the same value. */
export type MergeRules<State> = {
  [Field in keyof State as State[Field] extends boolean | undefined ? never : Field]-?: MergeRule<
    State[Field]
  >
}

/**
 * Merges the edits of a form into the latest record. A colleague's changes stay, unless the form has changed the same field:
 * `contested` names these fields, so that the user knows before saving. Lists of words or ids get the additions and removals of
 * both sides. Other lists and objects count as one value, unless `rules` has `fieldsOf`, `itemsBy` or `mergeLines` for them.
 */
export function mergeRecord<State extends object>(
  latest: State,
  mine: State,
  base: State,
  rules: MergeRules<State>,
) {
  const contested = new Set<string>()
  const merged = fieldsOf(rules)(latest, mine, base, (name) => contested.add(name))
  return { merged: copyOf(merged), contested: [...contested] }
}

/** Merges an object field by field. */
export const fieldsOf =
  <Value extends object>(rules: MergeRules<Value>): Merge<Value> =>
  (latest, mine, base, contest) => {
    const merged = { ...latest }
    const ruleOf = (field: keyof Value) => (rules as any)[field] as MergeRule<any> | undefined
    for (const field of editedFields(mine, base))
      merged[field] = mergeValue(latest[field], mine[field], base[field], ruleOf(field), contest)
    return merged
  }

/**
 * Merges a list item by item, and each item field by field. Items are identified by `keyOf`; new ones have an empty key. An item
 * that was edited on one side stays even if the other side has removed it, so that no work is lost.
 */
export const itemsBy =
  <Item extends object>(
    keyOf: (item: Item) => string | number | null,
    nameOf: (item: Item, place: number) => string,
    rules: MergeRules<Item>,
  ): Merge<Item[]> =>
  (latest, mine, base, contest) => {
    const contests: [item: Item, field: string][] = []
    const merged = mergeLists(latest, mine, base, keyOf, (theirs, ours, before) => {
      const fields: string[] = []
      const item = theirs
        ? fieldsOf(rules)(theirs, ours, before ?? ({} as Item), (name) => fields.push(name))
        : ours
      contests.push(...(theirs ? fields : ['']).map((field): [Item, string] => [item, field]))
      return item
    })
    for (const [item, field] of contests)
      contest([nameOf(item, merged.indexOf(item)), field].filter(Boolean).join(' '))
    return merged
  }

/** Merges the lines of a text area. */
export const mergeLines = (latest: string, mine: string, base: string) =>
  mergeWords(textLines(latest), textLines(mine), textLines(base)).join('\n')

/** Keeps the form's version of a list that only makes sense as a whole, such as the right answers to a question. */
export const wholeList =
  <Word>(name: string): Merge<Word[]> =>
  (_latest, mine, _base, contest) => {
    contest(name)
    return mine
  }

export function mergeValue<Value>(
  latest: Value,
  mine: Value,
  base: Value,
  rule: MergeRule<Value> | undefined,
  contest: Contest,
): Value {
  if (sameValue(mine, base)) return latest
  if (sameValue(latest, base) || isSavedAs({ latest }, { latest: mine ?? null }, { inOrder: true }))
    return mine
  if (typeof rule === 'function') {
    if (latest != null && mine != null && base != null) return rule(latest, mine, base, contest)
  } else if (isWordList(latest) && isWordList(mine) && isWordList(base)) {
    return mergeWords(latest, mine, base) as Value
  } else if (rule) contest(rule)
  return mine
}

type Word = string | number
export const isWordList = (value: unknown): value is Word[] =>
  Array.isArray(value) && value.every((word) => typeof word === 'string' || typeof word === 'number')
const mergeWords = (latest: Word[], mine: Word[], base: Word[]) =>
  mergeLists(
    latest,
    mine,
    base,
    (word) => word,
    (_theirs, ours) => ours,
  )

/**
 * Merges two lists, in the order of the form if items were moved there, else in the latest order. `merge` receives each item that
 * was edited here, and the colleague's version unless it was removed.
 */
function mergeLists<Item>(
  latest: Item[],
  mine: Item[],
  base: Item[],
  keyOf: (item: Item) => Word | null,
  merge: (theirs: Item | undefined, ours: Item, before: Item | undefined) => Item,
): Item[] {
  const isMoved = orderOf(mine, base) !== orderOf(base, mine)
  const [first, second] = isMoved ? [mine, latest] : [latest, mine]
  const merged = first.flatMap((item) => kept(item))
  // Insert the items that only `second` has, each behind the item that it follows there.
  let place = 0
  for (const item of second) {
    const at = merged.findIndex((one) => isSame(one, item))
    const more = at < 0 ? kept(item) : []
    merged.splice(place, 0, ...more)
    if (more.length || at >= 0) place = (more.length ? place : at) + 1
  }
  return merged

  function kept(item: Item): Item[] {
    const [ours, theirs, before] = [mine, latest, base].map((list) => list.find((one) => isSame(one, item)))
    const isEdited = (one?: Item) => one !== undefined && !sameValue(one, before)
    if (isEdited(ours))
      return [theirs === undefined && before === undefined ? ours! : merge(theirs, ours!, before)]
    return theirs !== undefined && (isEdited(theirs) || ours !== undefined) ? [theirs] : []
  }

  function isSame(one: Item, other: Item) {
    if (one === other && typeof one === 'object') return true
    const key = keyOf(one)
    return key !== '' && key !== null && key === keyOf(other)
  }

  /** Returns the order of the items that both lists have. */
  function orderOf(list: Item[], other: Item[]) {
    return list
      .filter((item) => other.some((one) => isSame(one, item)))
      .map(keyOf)
      .join()
  }
}
