import { computed, onScopeDispose, ref, toValue, watch, type MaybeRefOrGetter, type Ref } from 'vue'
import { useNotifications } from '@/core/overlay/notifications'
import type {
  BaseTableQuery,
  LoadExportRows,
  ServerPageState,
  TableColumn,
  TableRowKey,
  TableSortOption,
} from '@/core/tableTypes'
import { ALL_ROWS } from '@/utils/tableColumn'
import { ClientError } from '@/utils/clientError'
import type { Person } from '@/utils/namesakes'
import { sortTableRows, tableRowKey, tableSearchTexts } from '@/utils/tableRows'
import { useTableExport, type ExportWords } from './useTableExport'
import { useTableMenus } from './useTableMenus'
import { useTableSearch } from './useTableSearch'
import { useTableSettings } from './useTableSettings'
import { useListViewState } from '../useListViewState'
import { useDistinctNames } from '../useDistinctNames'

export const FIRST_PAGE_SIZE = 20
const NOT_SELECTED = '목록 전체를 선택하지 못했습니다. 다시 시도해 주세요.'

/**
 * Source of a list's rows: `usePagedList` if the server searches, sorts and pages; `useWholeList` or an array if the browser
 * does.
 */
export interface ListSource<Row = any> {
  /** All rows, or the rows of the current page. */
  rows: MaybeRefOrGetter<Row[]>
  loading?: MaybeRefOrGetter<boolean>
  error?: MaybeRefOrGetter<string>
  reload?: () => unknown
  selectedIds?: Ref<TableRowKey[]>
  /** Selected rows, including those on other pages. */
  selectedRows?: Readonly<Ref<Row[]>>
  /** Identifies the list's source, filters, user and centre. A change opens the first page and clears the selection. */
  queryKey?: Readonly<Ref<string>>
  serverPage?: Readonly<Ref<ServerPageState>>
  loadPage?: (query: BaseTableQuery) => unknown
  loadExportRows?: LoadExportRows<Row>
}
export interface TableOptions<Row = any> {
  columns: MaybeRefOrGetter<TableColumn<Row>[]>
  /** Returns the person of a row, as for `useDistinctNames`. The list and its dialogs then tell people of the same name apart. */
  toPerson?: (row: Row) => Person
  /** Returns the row's name, if the screen already tells people of the same name apart. */
  distinctName?: (row: Row) => string
  /**
   * Key under which the browser stores the list's settings. When it changes, the table shows another list with its own settings.
   */
  key: MaybeRefOrGetter<string>
  /** Field that tells the rows apart. */
  rowKey?: string
  defaultSort?: TableSortOption
  /** Name of the order that the rows have until the user sorts them, such as "최근 등록순". */
  defaultSortLabel?: string
  selectable?: MaybeRefOrGetter<boolean>
  /** A search or filter also empties the selection. */
  clearSelectionOnFilter?: boolean
  /** Don't remember search, page and order for the next visit, for example in a dialog. */
  forgetsViewState?: boolean
  /** Current page, if it is stored in the URL. */
  page?: Ref<number>
  hideColumnSetting?: boolean
  /** Enables the switch between list and gallery; the choice is stored under this key. */
  viewPreferenceKey?: string
  defaultView?: 'list' | 'gallery'
  /** Values that the screen itself has selected. A column that only repeats such a value is hidden. */
  contextColumnValues?: () => Record<string, unknown>
  /** Name of the exported file. By default it is derived from the type of the rows. */
  filename?: MaybeRefOrGetter<string | undefined>
  /** Names what the rows belong to, such as a lesson, for the file name. */
  filenameParts?: () => readonly (string | undefined)[]
  /** Replaces the default messages of the export. */
  exportWords?: ExportWords
}
export type Table<Row extends AnyRow = any> = ReturnType<typeof useTable<Row>>

type AnyRow = Record<string, any>

/** State of a list: search, sorting, paging, selection, columns and export. `BaseTable` draws it. */
export function useTable<Row extends AnyRow>(source: ListSource<Row>, options: TableOptions<NoInfer<Row>>) {
  const { serverPage, loadExportRows, reload = () => {}, selectedIds = ref([]), queryKey = ref('') } = source
  const rows = computed(() => toValue(source.rows))
  const settings = useTableSettings(options)
  const { columns, visibleColumns, sortOption } = settings
  const menus = useTableMenus()
  const notify = useNotifications()

  const search = useTableSearch(dropFollowingSelection)
  const { typedSearch, appliedSearch, searchPending } = search
  const loading = computed(() =>
    serverPage ? serverPage.value.loading || searchPending.value : Boolean(toValue(source.loading)),
  )
  const error = computed(() => (serverPage ? serverPage.value.error : (toValue(source.error) ?? '')))
  const localRowsPerPage = ref<number | null>(null)
  const currentPage = options.page ?? ref(1)
  const pageSize = computed(() => localRowsPerPage.value ?? FIRST_PAGE_SIZE)

  const sortedRows = computed(() => (serverPage ? rows.value : sortRows()))
  const searchTexts = computed(() => tableSearchTexts(rows.value, columns.value))
  /** All rows that match the search, sorted. In a server-paged list, only the rows of the current page. */
  const matchingRows = computed(() => {
    const text = appliedSearch.value.trim().toLowerCase()
    if (serverPage || !text) return sortedRows.value
    return sortedRows.value.filter((row) => searchTexts.value.get(row)!.includes(text))
  })
  const resultSize = computed(() => serverPage?.value.count ?? matchingRows.value.length)
  const totalPages = computed(() =>
    pageSize.value === ALL_ROWS ? 1 : Math.max(1, Math.ceil(resultSize.value / pageSize.value)),
  )
  const pageRows = computed(() => {
    if (serverPage || pageSize.value === ALL_ROWS) return matchingRows.value
    const start = (currentPage.value - 1) * pageSize.value
    return matchingRows.value.slice(start, start + pageSize.value)
  })
  const resultCount = computed(() => (isCountKnown() ? resultSize.value : null))

  const selectable = computed(() => Boolean(toValue(options.selectable)))
  const selectedKeys = computed(() => new Set(selectedIds.value.map(String)))
  const selectedRows = source.selectedRows ?? computed(() => rows.value.filter(isSelected))
  /** Returns a row's name. People of the same name are told apart, also across selected rows of other pages. */
  const distinctName =
    options.distinctName ??
    (options.toPerson
      ? useDistinctNames(
          () => (serverPage ? [...rows.value, ...selectedRows.value] : rows.value),
          options.toPerson,
        )
      : ({ name, member_name, title }: Row): string => name || member_name || title || '')
  const allSelected = computed(() => pageRows.value.length > 0 && pageRows.value.every(isSelected))
  /** Number of rows on all pages that can be selected at once. */
  const selectableCount = computed(() => (selectable.value ? (resultCount.value ?? 0) : 0))
  const selectingListed = ref(false)
  let onScreen = true
  onScopeDispose(() => (onScreen = false))

  const contextHiddenColumns = computed(() => visibleColumns.value.filter(isFixedByContext))
  const renderedColumns = computed(() =>
    visibleColumns.value.filter((key) => !contextHiddenColumns.value.includes(key)),
  )
  const showColumnModal = ref(false)
  const photoModalUrl = ref<string | null>(null)

  const exporting = useTableExport({
    columns,
    rows: matchingRows,
    selectedIds: computed(() => (selectable.value ? selectedIds.value : [])),
    ...search,
    sortOption,
    serverPage,
    queryKey,
    loadExportRows,
    isSelected,
    filename: options.filename,
    filenameParts: options.filenameParts,
    words: options.exportWords,
  })

  // Run synchronously, so that a changed list requests its first page only. When a remembered view is
  // restored, its page is set last and stays.
  watch([() => appliedSearch.value.trim(), sortOption, localRowsPerPage], showFirstPage, { flush: 'sync' })
  watch(queryKey, startAnew, { flush: 'sync' })
  watch(() => toValue(options.key), becomeOther, { flush: 'sync' })
  if (!options.forgetsViewState) remember()

  watch(rows, followRows)
  watch([currentPage, totalPages, loading, error], keepPageInRange)
  watch(() => [serverPage?.value.page, serverPage?.value.loading] as const, adoptServerPage)
  watch(matchingRows, dropMissingSelection)
  watch(queryText, sendQuery, { immediate: true })

  return {
    ...settings,
    ...menus,
    ...exporting,
    ...search,
    key: computed(() => toValue(options.key)),
    rows,
    toPerson: options.toPerson,
    distinctName,
    queryKey,
    loading,
    error,
    reload,
    /** The rows can't be used: they are loading or have failed to load. */
    isBlocked: computed(() => loading.value || Boolean(error.value)),
    selectedIds,
    selectedRows,
    defaultSortLabel: options.defaultSortLabel ?? '기본 순서',
    viewPreferenceKey: options.viewPreferenceKey,
    defaultView: options.defaultView,
    localRowsPerPage,
    currentPage,
    totalPages,
    pageRows,
    resultCount,
    selectable,
    allSelected,
    selectableCount,
    selectingListed,
    contextHiddenColumns,
    renderedColumns,
    showColumnSettingButton: computed(() => !options.hideColumnSetting && columns.value.length > 0),
    showColumnModal,
    photoModalUrl,
    selectSort,
    handleSort,
    saveDefaultSortOption,
    toggleAll,
    selectListed,
    getRowKey,
  }

  function remember() {
    const page = currentPage.value
    useListViewState(() => `table:${toValue(options.key)}`, {
      search: typedSearch,
      size: localRowsPerPage,
      sort: sortOption,
      ...(!options.page && { page: currentPage }),
    })
    if (options.page) currentPage.value = page
  }

  function becomeOther() {
    search.clearSearch()
    localRowsPerPage.value = null
    settings.begin()
    startAnew()
  }

  function dropFollowingSelection() {
    if (options.clearSelectionOnFilter && selectedIds.value.length) selectedIds.value = []
  }

  function showFirstPage() {
    currentPage.value = 1
  }

  function startAnew() {
    showFirstPage()
    selectedIds.value = []
  }

  function sortRows() {
    const [key, direction] = sortOption.value.split('|')
    const column = columns.value.find(({ accessorKey }) => accessorKey === key)
    return column ? sortTableRows(rows.value, column, direction === 'desc') : rows.value
  }

  function followRows(now: Row[], before: Row[]) {
    if (serverPage || !options.forgetsViewState) return
    const isSameList =
      now.length === before.length && now.every((row, i) => getRowKey(row) === getRowKey(before[i]!))
    if (!isSameList) showFirstPage()
  }

  function keepPageInRange() {
    const isSettled = !serverPage && !loading.value && !error.value
    if (currentPage.value > totalPages.value && isSettled) currentPage.value = totalPages.value
    if (currentPage.value < 1) showFirstPage()
  }

  /** The server may return another page than the requested one. */
  function adoptServerPage(
    [page, isLoading]: readonly [number?, boolean?],
    [pageBefore, wasLoading]: readonly [number?, boolean?],
  ) {
    const hasAnswered = wasLoading && !isLoading && !error.value
    if (Number.isInteger(page) && page! > 0 && (page !== pageBefore || hasAnswered)) currentPage.value = page!
  }

  function queryText() {
    if (!serverPage) return ''
    return JSON.stringify([
      appliedSearch.value.trim(),
      sortOption.value,
      pageSize.value,
      currentPage.value,
      queryKey.value,
    ])
  }

  function sendQuery() {
    const [key, direction] = sortOption.value.split('|')
    source.loadPage?.({
      search: appliedSearch.value.trim(),
      ordering: key ? `${direction === 'desc' ? '-' : ''}${key}` : '',
      page_size: pageSize.value,
      page: currentPage.value,
    })
  }

  function isCountKnown() {
    return !searchPending.value && !error.value && (!loading.value || serverPage?.value.countReady)
  }

  function isSelected(row: Row) {
    return selectedKeys.value.has(String(getRowKey(row)))
  }

  function toggleAll() {
    const shown = pageRows.value.map((row) => String(getRowKey(row)))
    const keys = new Set(selectedKeys.value)
    const change = allSelected.value ? (key: string) => keys.delete(key) : (key: string) => keys.add(key)
    shown.forEach(change)
    selectedIds.value = [...keys]
  }

  /** Selects all rows that match the search and filters, on all pages. */
  async function selectListed() {
    if (selectingListed.value || !selectableCount.value) return
    const asked = queryText()
    const isSame = () => onScreen && queryText() === asked
    selectingListed.value = true
    try {
      const listed = loadExportRows
        ? await loadExportRows({ scope: 'filtered', selectedIds: [], failure: NOT_SELECTED })
        : matchingRows.value
      if (isSame()) selectedIds.value = listed.map((row) => String(getRowKey(row)))
    } catch (cause) {
      if (isSame()) notify.error(cause instanceof ClientError ? cause.message : NOT_SELECTED)
    } finally {
      selectingListed.value = false
    }
  }

  function dropMissingSelection() {
    if (serverPage || !options.clearSelectionOnFilter || !selectedIds.value.length) return
    const listed = new Set(matchingRows.value.map((row) => String(getRowKey(row))))
    const kept = selectedIds.value.filter((key) => listed.has(String(key)))
    if (kept.length < selectedIds.value.length) selectedIds.value = kept
  }

  function selectSort(option: TableSortOption) {
    sortOption.value = option
    showFirstPage()
  }

  function handleSort(column: TableColumn) {
    if (column.sortable) selectSort(settings.nextSort(column))
  }

  function saveDefaultSortOption(option: TableSortOption) {
    selectSort(settings.saveDefaultSort(option))
  }

  function isFixedByContext(key: string) {
    const fixed = options.contextColumnValues?.()[key]
    return Boolean(fixed) && rows.value.every((row) => row[key] === fixed)
  }

  function getRowKey(row: AnyRow) {
    return tableRowKey(row, options.rowKey)
  }
}
