import type { EventEntryRow } from './records'

const PAGE_SIZE = 100

/**
 * Finds the next entry without a result. Entries that haven't been shown since the editor was opened come
 * first, on all pages. After them come the skipped ones, in the same order.
 */
export function createNextEntryFinder(
  fetchPage: (params: object) => Promise<{ results: EventEntryRow[]; count: number }>,
) {
  /** Ids of the shown entries, the most recent last. */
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
