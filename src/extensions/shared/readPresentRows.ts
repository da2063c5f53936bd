import { readPage } from '@/composables/table/fetchAllPages'

const PAGE_SIZE = 100

/** These rows as their list has them by now: the page may be open since the morning. What has left the list is left out. */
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
