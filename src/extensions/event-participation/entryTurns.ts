import type { EventEntryRow } from './records'

const PAGE_SIZE = 100

/**
 * Whose result is recorded next. First come those that were not shown since the editor opened, also on later pages, so that
 * nobody is passed over; then the ones that were left empty on the way, in turn.
 */
export function createEntryTurns(
  fetchPage: (params: object) => Promise<{ results: EventEntryRow[]; count: number }>,
) {
  /** In the order in which they were shown last. */
  let shown: number[] = []
  return { begin, after }

  function begin(id: number) {
    shown = [id]
  }

  async function after(saved: number) {
    const next = await find(saved)
    if (next) shown = [...shown.filter((id) => id !== next.id), next.id]
    return next
  }

  async function find(saved: number) {
    const left = new Map<number, EventEntryRow>()
    for (let page = 1; ; page++) {
      const asked = { result_state: 'empty', page, page_size: PAGE_SIZE }
      const { results, count } = await fetchPage(asked)
      const unseen = results.find(({ id }) => !shown.includes(id))
      if (unseen) return unseen
      for (const row of results) if (row.id !== saved) left.set(row.id, row)
      if (!results.length || page * PAGE_SIZE >= count) break
    }
    return left.get(shown.find((id) => left.has(id)) ?? 0)
  }
}
