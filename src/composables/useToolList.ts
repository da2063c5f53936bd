import { computed, onScopeDispose, proxyRefs, toValue, type MaybeRefOrGetter, type Ref } from 'vue'
import { useRoute } from 'vue-router'
import { routeKeyWithoutHelp } from '@/core/navigation/routeRules'
import type { BaseTableQuery, TableColumn, TableSortOption } from '@/core/tableTypes'
import { fetchAllPages, readPage, type FetchPage } from './table/fetchAllPages'
import { FIRST_PAGE_SIZE, useBaseTable } from './table/useBaseTable'
import type { ListFilters } from './table/useListFilters'
import { useCenter } from './useCenter'
import { usePagedList } from './usePagedList'

export interface ToolListOptions<Row> {
  columns: MaybeRefOrGetter<TableColumn<Row>[]>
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
  /** Of `usePageInAddress`, where the address remembers the page. */
  page?: Ref<number>
  /** In a dialog: every opening begins with the first page. */
  forgets?: boolean
  /** Columns that the server can order by. */
  sortKeys?: readonly string[]
  defaultSort?: TableSortOption
  /**
   * Asked before other rows take the place of those on screen: whoever has typed into them may want to stay. Then the list is
   * searched, narrowed and sorted as before.
   */
  mayLeave?: () => Promise<boolean>
  /** Name of the server's own order. */
  defaultSortLabel?: string
  /** Offers list or gallery, and names the stored choice. */
  viewPreferenceKey?: string
  /** Of the file with all records; without it there is none. */
  filename?: string
  failure?: string
}
export type ToolList<Row = any> = ReturnType<typeof useToolList<Row>>
export type ToolRecords<Row = any> = ToolList<Row>['records']

const EXPORT_WORDS = {
  empty: '다운로드할 내역이 없습니다.',
  failed: '다운로드하지 못했습니다. 다시 시도해 주세요.',
}

/**
 * An extension's list out of one declaration: its rows, what narrows them, and the file of them all. `ToolList` shows it. It
 * asks for its rows at once, also while the page around it is still waiting for something else.
 */
export function useToolList<Row>(options: ToolListOptions<Row>) {
  const route = useRoute()
  const inAddress = () => [route.query.member, route.query.lesson_context]
  const { fetchPage, readAlong, filters, scope = inAddress, sortKeys = [], failure } = options
  const columns = computed<TableColumn[]>(() =>
    toValue(options.columns).map((column) => ({
      ...column,
      header: column.header ?? '관리',
      sortable: sortKeys.includes(column.accessorKey),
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
  const visibleColumnsKey = `ToolTable:${name}:${columns.value.map(({ accessorKey }) => accessorKey).join()}`
  /** How the rows on screen were asked for. */
  let onScreen: { key: string; asked: BaseTableQuery; values: Record<string, string | string[]> } | undefined
  const table = useBaseTable(
    proxyRefs({
      columns,
      items: source.rows,
      serverPage: source.serverPage,
      queryKey: source.queryKey,
      rememberState: !options.forgets,
      visibleColumnsKey,
      initialSortOption: options.defaultSort,
      exportFilename: options.filename,
      exportWords: EXPORT_WORDS,
      loadExportRows,
    }),
    { selected: source.selectedIds, ask: follow, page: options.page },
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
  const shown = (value: any) => (value === '' ? '—' : (value ?? '—'))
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
      rows: source.rows as Ref<Row[]>,
      count: computed(() => source.serverPage.value.count),
      page: table.currentPage,
      pageSize,
      loading: computed(() => source.serverPage.value.loading || table.searchPending.value),
      error: computed(() => source.serverPage.value.error),
      reload: source.reload,
    }),
    /** For `ToolList`. */
    source,
    table: {
      ...table,
      formatValue: (...input: unknown[]) => shown(input.at(-1)),
      formatPhone: (value: unknown) => String(shown(value)),
    },
    look: {
      columns,
      visibleColumnsKey,
      initialSortOption: options.defaultSort,
      defaultSortLabel: options.defaultSortLabel ?? '기본 순서',
      viewPreferenceKey: options.viewPreferenceKey,
      hideExcelDownload: !options.filename,
    },
  }

  async function follow(asked: BaseTableQuery) {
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
  function loadExportRows() {
    const params = { ...query(), ...ordering() }
    const asked = () => JSON.stringify([routeKeyWithoutHelp(route), query(), ordering(), scope()])
    const before = asked()
    const isCurrent = () => asked() === before
    return fetchAllPages({ fetchPage, params, isCurrent, signal: leaving.signal })
  }
}
