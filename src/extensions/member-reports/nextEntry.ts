/** Where a teacher goes on after a save: to an entry of the list, to the next page, or nowhere. */
type NextEntry<Row> = { row: Row } | 'next page' | 'end'

/** Reports of other teachers may stand between one's own: whoever writes passes them by. */
export const isWritable = (row: { can_edit: boolean }) => row.can_edit

/**
 * `before` is the page of the list at the moment of the save, `after` the same page read anew. Under a filter the saved entry
 * may have left the list, and those that colleagues have saved as well: then others have moved up from the next page.
 */
export function nextEntry<Row extends { id: string; can_edit: boolean }>(list: {
  saved: string
  /** Where the entry stood when it was opened, should it have left the list since. */
  openedAt: number
  before: Row[]
  after: Row[]
  hasMorePages: boolean
}): NextEntry<Row> {
  const { saved, before, after } = list
  const place = before.findIndex(({ id }) => id === saved)
  const following = before.slice(place < 0 ? list.openedAt : place + 1).find(isWritable)
  if (following) return { row: after.find(({ id }) => id === following.id) ?? following }
  const known = new Set([saved, ...before.map(({ id }) => id)])
  const movedUp = after.find((row) => !known.has(row.id) && isWritable(row))
  if (movedUp) return { row: movedUp }
  return list.hasMorePages ? 'next page' : 'end'
}
