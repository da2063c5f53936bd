import { computed, onScopeDispose, proxyRefs, toValue } from 'vue'
import { useRoute } from 'vue-router'
import { routeKeyWithoutHelp } from '@/core/navigation/routeRules'
import type { BaseTableQuery, TableColumn } from '@/core/tableTypes'
import { fetchAllPages, readPage, type FetchPage } from './table/fetchAllPages'
import type { ListFilters } from './table/useListFilters'
import { FIRST_PAGE_SIZE, useTable, type TableOptions } from './table/useTable'
import { withSaved } from '@/utils/withSaved'
import { useCenter } from './useCenter'
import { usePagedList } from './usePagedList'

type Kept =
  | 'belongsTo'
  | 'columns'
  | 'whoIs'
  | 'called'
  | 'page'
  | 'forgets'
  | 'defaultSort'
  | 'defaultSortLabel'
  | 'viewPreferenceKey'
export interface ToolListOptions<Row> extends Pick<TableOptions<Row>, Kept> {
  fetchPage: FetchPage
  /** Read with every page on screen, so that both tell of the same moment: what the user may do here, say. */
  readAlong?: (signal: AbortSignal) => Promise<unknown>
  filters?: ListFilters
  /** What narrows the list besides search and filters: a member, say. */
  query?: () => Record<string, unknown>
  /** What the list is about, unless the address tells its member and lesson: nothing of another one stays on screen. */
  scope?: () => unknown
  /** Names the list in the browser's storage in place of its route. */
  key?: string
  /** Columns that the server can order by. */
  sortKeys?: readonly string[]
  /**
   * Asked before other rows take the place of those on screen: whoever has typed into them may want to stay. Then the list is
   * searched, narrowed and sorted as before.
   */
  mayLeave?: () => Promise<boolean>
  /** Of the file with all records; without it there is none. */
  filename?: string
  failure?: string
}
export type ToolList<Row extends Record<string, any> = any> = ReturnType<typeof useToolList<Row>>
export type ToolRecords<Row extends Record<string, any> = any> = ToolList<Row>['records']

const EXPORT_WORDS = {
  empty: '다운로드할 내역이 없습니다.',
  failed: '다운로드하지 못했습니다. 다시 시도해 주세요.',
}

const NO_HEADINGS = ['select', 'photo', 'status', 'tags', 'actions']
/** The column that stands for its record: the thing's title, else the person's name, else the first. */
function headingColumn(columns: TableColumn[]) {
  const candidates = columns.filter(({ cellType = '' }) => !NO_HEADINGS.includes(cellType))
  const ofKind = (kind: 'title' | 'name') => candidates.find(({ cellType }) => cellType === kind)
  return ofKind('title') ?? ofKind('name') ?? candidates[0]
}

/**
 * An extension's list out of one declaration: its rows, what narrows them, and the file of them all. `ToolList` shows it. It
 * asks for its rows at once, also while the page around it is still waiting for something else.
 */
export function useToolList<Row extends Record<string, any>>(options: ToolListOptions<Row>) {
  const route = useRoute()
  const inAddress = () => [route.query.member, route.query.lesson_context]
  const { fetchPage, readAlong, filters, scope = inAddress, sortKeys = [], failure } = options
  const declared = computed(() => toValue(options.columns))
  /** The column that stands for its record leads to it. */
  const heading = computed(() => headingColumn(declared.value))
  const columns = computed(() =>
    declared.value.map((column) => ({
      ...column,
      header: column.header ?? '관리',
      sortable: sortKeys.includes(column.accessorKey),
      cellType: column.cellType ?? (column === heading.value ? 'title' : undefined),
    })),
  )
  const narrowed = () => ({ ...filters?.query.value, ...options.query?.() })
  const source = usePagedList<any>({
    center: useCenter(),
    fetchPage: readRows,
    filters: narrowed,
    scope,
    failure,
  })

  // With its columns, so that a list whose columns have changed begins with the new ones.
  const name = options.key || String(route.name ?? '') || route.path
  const key = `ToolTable:${name}:${columns.value.map(({ accessorKey }) => accessorKey).join()}`
  /** How the rows on screen were asked for. */
  let onScreen: { key: string; asked: BaseTableQuery; values: Record<string, string | string[]> } | undefined
  const table = useTable<Row>(
    { ...source, loadPage: follow, loadExportRows },
    { ...options, columns, key, exportWords: EXPORT_WORDS },
  )
  const search = table.searchQuery
  const query = () => ({ ...narrowed(), search: search.value.trim() })
  const isFiltered = computed(
    () =>
      !!search.value.trim() ||
      !!filters?.chips.value.length ||
      Object.values(options.query?.() ?? {}).some(Boolean),
  )
  const pageSize = computed(() => table.localRowsPerPage.value ?? FIRST_PAGE_SIZE)
  const leaving = new AbortController()
  onScopeDispose(() => leaving.abort())

  return {
    search,
    filters,
    query,
    /** The same with order and page: as the server was asked for the rows on screen. */
    params: () => ({ ...query(), ...ordering(), page: table.currentPage.value, page_size: pageSize.value }),
    isFiltered,
    records: proxyRefs({
      rows: table.rows,
      called: table.called,
      count: computed(() => source.serverPage.value.count),
      page: table.currentPage,
      pageSize,
      loading: table.loading,
      error: table.error,
      reload: source.reload,
      /** Reads anew after a save, which shows at once. */
      renew(saved?: Row) {
        source.rows.value = withSaved(source.rows.value, saved)
        return source.reload()
      },
    }),
    /** For `ToolList`. */
    table,
    heading,
    filename: options.filename,
  }

  async function follow(asked: BaseTableQuery): Promise<void> {
    const values = { ...filters?.values }
    const key = JSON.stringify([asked, narrowed()])
    const isOther = onScreen && onScreen.key !== key
    if (isOther && options.mayLeave && !(await options.mayLeave())) return stay()
    onScreen = { key, asked, values }
    await source.loadPage(asked)
  }

  function stay() {
    const { asked, values } = onScreen!
    const { search: text, ordering: order, page_size: size, page } = asked
    filters?.change(values)
    search.value = text
    table.applySearch()
    table.sortOption.value = order.startsWith('-') ? `${order.slice(1)}|desc` : order && `${order}|asc`
    table.localRowsPerPage.value = size
    table.currentPage.value = page
  }

  async function readRows(params: Record<string, unknown>, signal: AbortSignal) {
    const [answer] = await Promise.all([fetchPage(params, signal), readAlong?.(signal)])
    const { results, count, page } = readPage<Row>(answer, { isCounted: false })
    return { results, count, page: page ?? Number(params.page), page_size: Number(params.page_size) }
  }

  function ordering() {
    const [key = '', direction] = table.sortOption.value.split('|')
    return { ordering: direction === 'desc' ? `-${key}` : key }
  }

  /** Page by page, as the list is searched, narrowed and sorted now. Whatever changes that ends it. */
  function loadExportRows(): Promise<any[]> {
    const params = { ...query(), ...ordering() }
    const asked = () => JSON.stringify([routeKeyWithoutHelp(route), query(), ordering(), scope()])
    const before = asked()
    const isCurrent = () => asked() === before
    return fetchAllPages({ fetchPage, params, isCurrent, signal: leaving.signal })
  }
}
