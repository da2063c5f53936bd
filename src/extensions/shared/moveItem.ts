import { nextTick, toRaw } from 'vue'

const keys = new WeakMap<object, number>()
let last = 0
/** For rows that are typed anew and have no key of their own yet: what moves takes its fields along. */
export function keyOf(row: object) {
  const raw = toRaw(row)
  if (!keys.has(raw)) keys.set(raw, ++last)
  return keys.get(raw)
}

/**
 * Keeps the focus on the arrow that moves something, whatever is locked or drawn anew meanwhile. At the end of the list, where that
 * arrow can't be pressed any more, the one back takes over.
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

/** Changes places with the neighbour above (-1) or below (1). */
export function moveItem<Item>(list: Item[], at: number, by: -1 | 1) {
  const first = Math.min(at, at + by)
  list.splice(first, 2, ...list.slice(first, first + 2).reverse())
}
