import { copyOf } from '@/utils/copyOf'
import { editedFields } from '@/utils/edits'
import { textLines } from '@/utils/textLines'

/** Puts the latest value, the one in the form and the one that the form began with into one. */
type Merge<Value> = (latest: Value, mine: Value, base: Value) => Value

/**
 * The latest record with what was edited here laid over it, field by field. An edited field counts as a whole, unless `within`
 * says how its parts are put together.
 */
export function mergeRecord<State extends object>(
  latest: State,
  mine: State,
  base: State,
  within: { [Field in keyof State]?: Merge<State[Field]> } = {},
): State {
  const merged = copyOf(latest)
  for (const field of editedFields(mine, base)) {
    const merge = within[field] ?? ((_latest, value) => value)
    merged[field] = copyOf(merge(latest[field], mine[field], base[field]))
  }
  return merged
}

/**
 * The same for a list whose items are known by their id: each counts by itself. One that was edited here or there outlives its
 * removal on the other side, so that nobody's work goes unseen. Items without an id are new here.
 */
export function mergeById<Item extends { id: string | number }>(
  latest: Item[],
  mine: Item[],
  base: Item[],
): Item[] {
  const isMoved = orderOf(mine, base) !== orderOf(base, mine)
  const [first, second] = isMoved ? [mine, latest] : [latest, mine]
  const merged = first.flatMap((item) => kept(item) ?? [])
  // What only the other list has comes behind the item that it follows there.
  let place = 0
  for (const item of second) {
    const at = merged.findIndex((one) => isSame(one, item))
    const more = at < 0 && kept(item)
    if (more) merged.splice(place, 0, more)
    if (more || at >= 0) place = (more ? place : at) + 1
  }
  return merged

  function kept(item: Item) {
    const [ours, theirs, before] = [mine, latest, base].map((list) => list.find((one) => isSame(one, item)))
    const isEdited = (one?: Item) => one && JSON.stringify(one) !== JSON.stringify(before)
    if (isEdited(ours)) return ours
    return isEdited(theirs) ? theirs : ours && theirs
  }
}

/** The same for the lines of a text area. */
export const mergeLines = (latest: string, mine: string, base: string) => {
  const [theirs, ours, before] = [latest, mine, base].map((text) => textLines(text).map((id) => ({ id })))
  return mergeById(theirs!, ours!, before!)
    .map(({ id }) => id)
    .join('\n')
}

const isSame = <Item extends { id: string | number }>(one: Item, other: Item) =>
  one === other || (one.id !== '' && one.id === other.id)

/** Of the items that both lists have. */
const orderOf = <Item extends { id: string | number }>(list: Item[], other: Item[]) =>
  list
    .filter((item) => other.some((one) => isSame(one, item)))
    .map(({ id }) => id)
    .join()
