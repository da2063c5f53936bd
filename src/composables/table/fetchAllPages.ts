import type { PagedListPage } from '@/core/tableTypes'
import { ClientError } from '@/utils/clientError'
import { formatCount } from '@/utils/count'

const PAGE_SIZE = 100
const MOST_ROWS = 10_000
const MOST_PAGES = 100
const TOO_MANY_ROWS = `한 번에 ${formatCount(MOST_ROWS)}건까지 다운로드할 수 있습니다. 검색이나 기간을 좁혀 주세요.`

type Row = Record<string, any>
type Parameters = Record<string, unknown>
/** Loads one page of a list. Returns the data or the whole response. */
export type FetchPage = (params: Parameters, signal: AbortSignal) => Promise<unknown>

interface AllPagesOptions {
  fetchPage: FetchPage
  params?: Parameters
  /** Returns `false` when the list's filters have changed since the call. */
  isCurrent?: () => boolean
  signal: AbortSignal
}

/** Loads all rows of a paged list. Throws an error with a message for the user if the list changes meanwhile. */
export async function fetchAllPages<Item extends object = Row>({
  fetchPage,
  params,
  isCurrent = () => true,
  signal,
}: AllPagesOptions): Promise<Item[]> {
  const rows: Item[] = []
  const ids = new Set<string>()
  let total: number | undefined
  for (let number = 1; number <= MOST_PAGES; number++) {
    checkCurrent()
    const answer = await fetchPage({ ...params, page: number, page_size: PAGE_SIZE }, signal)
    checkCurrent()
    const { results, count, page } = readPage<Item>(answer)
    if (count > MOST_ROWS) throw new ClientError(TOO_MANY_ROWS)
    if (count !== (total ??= count)) throw changed()
    if (page !== undefined && Number(page) !== number)
      throw new ClientError('목록 페이지가 변경되었습니다. 다시 시도해 주세요.')
    for (const row of results) add(row)
    if (rows.length === count) return rows
    if (!results.length || rows.length > count)
      throw new ClientError('전체 목록을 확인하지 못했습니다. 다시 시도해 주세요.')
  }
  throw new ClientError('조회할 페이지가 너무 많습니다. 검색이나 기간을 좁혀 주세요.')

  function checkCurrent() {
    if (signal.aborted || !isCurrent())
      throw new ClientError('조회 조건이 변경되어 다운로드를 중단했습니다. 다시 실행해 주세요.')
  }

  /** A duplicate row means that a new row has shifted the pages: another row may be missing. */
  function add(row: Item) {
    const id = (row as Row).id ?? undefined
    if (id !== undefined && ids.has(String(id))) throw changed()
    if (id !== undefined) ids.add(String(id))
    rows.push(row)
  }
}

/**
 * Reads a page from a response or its data; a plain list counts as complete. `isCounted: false` accepts a page without a count,
 * if the rows are only displayed.
 */
export function readPage<Item = Row>(answer: unknown, { isCounted = true } = {}) {
  const data = ((answer as { data?: unknown })?.data ?? answer) as
    | Partial<PagedListPage<Item>>
    | Item[]
    | null
  const isWhole = Array.isArray(data)
  const { results, page, ...more } = isWhole ? { results: data } : (data ?? {})
  const count = more.count ?? (isWhole || !isCounted ? results?.length : undefined)
  if (!Array.isArray(results) || !Number.isInteger(count) || count! < 0)
    throw new ClientError('목록 응답을 확인하지 못했습니다. 다시 시도해 주세요.')
  return { results, count: count!, page }
}

const changed = () => new ClientError('다운로드 중 목록이 변경되었습니다. 다시 시도해 주세요.')
