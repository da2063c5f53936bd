/** The report that opens after a save: one on this page of the list, the first on the next page, or none. */
type NextEntry<Row> = { row: Row } | 'next page' | 'end'

/** Whether the user may write this report. The list also includes other teachers' reports, which are skipped. */
export const isWritable = (row: { can_edit: boolean }) => row.can_edit

/**
 * Finds the next report to write. `before` is the page of the list before the save, `after` the same page loaded again. With a
 * filter, saved entries may have left the list, so that others have moved up from the next page.
 */
export function nextEntry<Row extends { id: string; can_edit: boolean }>(list: {
  saved: string
  /** The entry's position when it was opened, used if it has left the list. */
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
