import { nextTick, toRaw } from 'vue'

const keys = new WeakMap<object, number>()
let last = 0
/** Returns a stable `v-for` key for a new row without an id, so that its fields move with it. */
export function keyOf(row: object) {
  const raw = toRaw(row)
  if (!keys.has(raw)) keys.set(raw, ++last)
  return keys.get(raw)
}

/**
 * Keeps the focus on a move button after the list is drawn again. If that button is disabled at the end of
 * the list, the opposite one gets the focus.
 */
export async function keepFocusOnArrow(move: () => unknown) {
  const arrow = document.activeElement
  await move()
  await nextTick()
  if (
    !(arrow instanceof HTMLButtonElement) ||
    ![arrow, document.body].includes(document.activeElement as never)
  )
    return
  const next = arrow.matches(':disabled')
    ? arrow.parentElement?.querySelector('button:not(:disabled)')
    : arrow
  ;(next as HTMLElement | null)?.focus()
}

/** Swaps an item with its neighbour above (-1) or below (1). */
export function moveItem<Item>(list: Item[], at: number, by: -1 | 1) {
  const first = Math.min(at, at + by)
  list.splice(first, 2, ...list.slice(first, first + 2).reverse())
}
