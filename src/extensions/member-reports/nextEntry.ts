/** Where a teacher goes on after a save: to an entry of the list, to the next page, or nowhere. */
export type NextEntry<Row> = { row: Row } | 'next page' | 'end'

/**
 * `before` is the page of the list at the moment of the save, `after` the same page read anew. Under a filter the saved entry
 * may have left the list: then the next one has moved up into its place.
 */
export function nextEntry<Row extends { id: string }>(list: {
  saved: string
  /** Where the entry stood when it was opened, should it have left the list since. */
  openedAt: number
  before: Row[]
  after: Row[]
  hasMorePages: boolean
}): NextEntry<Row> {
  const { saved, before, after } = list
  const place = before.findIndex(({ id }) => id === saved)
  const following = place < 0 ? before[list.openedAt] : before[place + 1]
  if (following) return { row: after.find(({ id }) => id === following.id) ?? following }
  // Colleagues write too: with their entries gone as well, several have moved up.
  const last = place < 0 ? list.openedAt : place
  const movedUp = after
    .slice(0, last + 1)
    .find(({ id }) => id !== saved && !before.some((row) => row.id === id))
  if (movedUp) return { row: movedUp }
  return list.hasMorePages ? 'next page' : 'end'
}
