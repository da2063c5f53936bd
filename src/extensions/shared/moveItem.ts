/** Changes places with the neighbour above (-1) or below (1). */
export function moveItem<Item>(list: Item[], at: number, by: -1 | 1) {
  const first = Math.min(at, at + by)
  list.splice(first, 2, ...list.slice(first, first + 2).reverse())
}
