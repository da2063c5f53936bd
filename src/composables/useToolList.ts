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
  | 'filenameParts'
  | 'columns'
  | 'toPerson'
  | 'distinctName'
  | 'page'
  | 'forgetsViewState'
  | 'defaultSort'
  | 'defaultSortLabel'
  | 'viewPreferenceKey'
export interface ToolListOptions<Row> extends Pick<TableOptions<Row>, Kept> {
  fetchPage: FetchPage
  /** Loads other data with every page, such as the user's permissions, so that both show the same state. */
  readExtra?: (signal: AbortSignal) => Promise<unknown>
  filters?: ListFilters
  /** Returns what narrows the list besides search and filters, such as a member. */
  query?: () => Record<string, unknown>
  /** Returns what the list is about; its rows are cleared when it changes. Default: the member and lesson in the address. */
  scope?: () => unknown
  /** Key of the list in the browser's storage. Default: the name of its route. */
  key?: string
  /** Columns that the server can order by. */
  sortKeys?: readonly string[]
  /**
   * Called before the rows on screen are replaced, because they may contain unsaved input. If it returns `false`, search, filters
   * and order are restored.
   */
  mayLeave?: () => Promise<boolean>
  /** Name of the file with all records. Without it the list has no export. */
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
/** Returns the column that links to the record: its title, else the person's name, else the first column. */
function headingColumn(columns: TableColumn[]) {
  const candidates = columns.filter(({ cellType = '' }) => !NO_HEADINGS.includes(cellType))
  const ofKind = (kind: 'title' | 'name') => candidates.find(({ cellType }) => cellType === kind)
  return ofKind('title') ?? ofKind('name') ?? candidates[0]
}

/**
 * The list of an extension: its rows, filters and export. `ToolList` draws it. The rows start loading immediately, even if the
 * page around them is still waiting for other data.
 */
export function useToolList<Row extends Record<string, any>>(options: ToolListOptions<Row>) {
  const route = useRoute()
  const inAddress = () => [route.query.member, route.query.lesson_context]
  const { fetchPage, readExtra, filters, scope = inAddress, sortKeys = [], failure } = options
  const declared = computed(() => toValue(options.columns))
  /** The column that links to the record. */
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

  // Store the table's settings under a key that contains the columns: if these change, the old settings no longer apply.
  const name = options.key || String(route.name ?? '') || route.path
  const key = `ToolTable:${name}:${columns.value.map(({ accessorKey }) => accessorKey).join()}`
  /** Query and filters of the rows on screen. */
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
    /** Like `query`, with order and page: the request parameters of the rows on screen. */
    params: () => ({ ...query(), ...ordering(), page: table.currentPage.value, page_size: pageSize.value }),
    isFiltered,
    records: proxyRefs({
      rows: table.rows,
      distinctName: table.distinctName,
      count: computed(() => source.serverPage.value.count),
      page: table.currentPage,
      pageSize,
      loading: table.loading,
      error: table.error,
      reload: source.reload,
      /** Shows a saved row immediately, then loads the list again. */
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
    const [answer] = await Promise.all([fetchPage(params, signal), readExtra?.(signal)])
    const { results, count, page } = readPage<Row>(answer, { isCounted: false })
    return { results, count, page: page ?? Number(params.page), page_size: Number(params.page_size) }
  }

  function ordering() {
    const [key = '', direction] = table.sortOption.value.split('|')
    return { ordering: direction === 'desc' ? `-${key}` : key }
  }

  /** Loads all pages with the current search, filters and order. Fails if any of them changes. */
  function loadExportRows(): Promise<any[]> {
    const params = { ...query(), ...ordering() }
    const asked = () => JSON.stringify([routeKeyWithoutHelp(route), query(), ordering(), scope()])
    const before = asked()
    const isCurrent = () => asked() === before
    return fetchAllPages({ fetchPage, params, isCurrent, signal: leaving.signal })
  }
}
