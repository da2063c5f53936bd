import { readPage } from '@/composables/table/fetchAllPages'

const PAGE_SIZE = 100

/**
 * Loads the current version of rows that the page loaded earlier. Rows that are no longer in the list are
 * left out.
 */
export async function readPresentRows<Row extends { id: number | string }>(
  known: readonly Row[],
  fetchPage: (params: { page: number; page_size: number }) => Promise<unknown>,
): Promise<Row[]> {
  const missing = new Set(known.map(({ id }) => String(id)))
  const found: Row[] = []
  for (let page = 1; ; page++) {
    const { results, count } = readPage<Row>(await fetchPage({ page, page_size: PAGE_SIZE }))
    found.push(...results.filter(({ id }) => missing.delete(String(id))))
    if (!missing.size || !results.length || page * PAGE_SIZE >= count) return found
  }
}
