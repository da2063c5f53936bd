import { computed, onScopeDispose, ref, watch, type Ref } from 'vue'
import { useNotifications } from '@/core/overlay/notifications'
import type {
  BaseTableQuery,
  LoadExportRows,
  ServerPageState,
  TableColumn,
  TableEmptyType,
  TableRowKey,
  TableSortOption,
} from '@/core/tableTypes'
import { ALL_ROWS } from '@/utils/tableColumn'
import { ClientError } from '@/utils/clientError'
import { sortTableRows, tableRowKey, tableSearchTexts } from '@/utils/tableRows'
import { useTableExport } from './useTableExport'
import { closeTableMenus, useTableMenus } from './useTableMenus'
import { useTableSearch } from './useTableSearch'
import { useTableSettings } from './useTableSettings'
import { useTableValues } from './useTableValues'
import { useListViewState } from '../useListViewState'

export const FIRST_PAGE_SIZE = 20
const NOT_SELECTED = '목록 전체를 선택하지 못했습니다. 다시 시도해 주세요.'

/** What a list is made of. All of it may change: it is read from a component's properties, or from refs by `proxyRefs`. */
export interface BaseTableOptions<Item = any> {
  columns?: TableColumn<Item>[]
  /** All rows, or those of the current page when a server pages the list. */
  items?: Item[]
  rowKey?: string
  /** Given: the server searches, sorts and pages. */
  serverPage?: ServerPageState | null
  /** Changes with the list's source, filters, user and centre. */
  queryKey?: string
  loading?: boolean
  loadError?: string
  rememberState?: boolean
  loadExportRows?: LoadExportRows<Item> | null
  selectable?: boolean
  clearSelectionOnFilter?: boolean
  /** Names this list in the browser's storage; give every list its own. */
  visibleColumnsKey?: string
  hideColumnSetting?: boolean
  initialSortOption?: TableSortOption
  exportFilename?: string
  emptyLabel?: string
  /** What people read in place of the usual sentences. */
  exportWords?: { empty: string; failed: string }
  filterActive?: boolean
  /** Values that the screen's own selection fixes: a column that only repeats one is left out. */
  contextColumnValues?: Record<string, unknown>
  photoConverter?: ((photo: any) => string | null | undefined) | null
}
interface Surroundings {
  selected: Ref<TableRowKey[]>
  /** Asks the server for a page, where it pages the list. */
  ask?: (query: BaseTableQuery) => unknown
  /** The page, where the address remembers it. */
  page?: Ref<number>
  /** Rows are chosen for what happens to their people: who is no longer listed is no longer meant. */
  choosesPeople?: () => boolean
}

type Row = Record<string, any>

/** The state of one list: what is searched, sorted, paged, selected, shown and exported. */
export function useBaseTable(
  options: Readonly<BaseTableOptions>,
  { selected, ask, page: pageInAddress, choosesPeople = () => false }: Surroundings,
) {
  const settings = useTableSettings(options)
  const { columns, visibleColumns, sortOption } = settings
  const menus = useTableMenus()
  const notify = useNotifications()
  const root = ref<HTMLElement | null>(null)

  const values = useTableValues(options, getRowKey)
  const { typedSearch, appliedSearch, searchQuery, searchPending, applySearch, clearSearch } =
    useTableSearch(dropFollowingSelection)
  const localRowsPerPage = ref<number | null>(null)
  const currentPage = pageInAddress ?? ref(1)
  const pageSize = computed(() => localRowsPerPage.value ?? FIRST_PAGE_SIZE)

  const items = computed(() => options.items ?? [])
  const sortedItems = computed(() => (options.serverPage ? items.value : sortItems()))
  const searchTexts = computed(() => tableSearchTexts(items.value, columns.value))
  const searchText = computed(() => appliedSearch.value.trim().toLowerCase())
  const matchingItems = computed(() =>
    options.serverPage || !searchText.value ? sortedItems.value : sortedItems.value.filter(isMatching),
  )
  const itemsByKey = computed(() => new Map(items.value.map((row) => [String(getRowKey(row)), row])))
  const resultSize = computed(() => options.serverPage?.count ?? matchingItems.value.length)
  const totalPages = computed(() =>
    pageSize.value === ALL_ROWS ? 1 : Math.max(1, Math.ceil(resultSize.value / pageSize.value)),
  )
  const paginatedItems = computed(() => {
    if (options.serverPage || pageSize.value === ALL_ROWS) return matchingItems.value
    const start = (currentPage.value - 1) * pageSize.value
    return matchingItems.value.slice(start, start + pageSize.value)
  })
  const resultCount = computed(() => (isCountKnown() ? resultSize.value : null))

  const selectable = computed(() => Boolean(options.selectable || choosesPeople()))
  const selectionFollowsRows = computed(() => Boolean(options.clearSelectionOnFilter || choosesPeople()))
  const selectedKeys = computed(() => new Set(selected.value.map(String)))
  const hasSelected = computed(() => selected.value.length > 0)
  const allSelected = computed(
    () => paginatedItems.value.length > 0 && paginatedItems.value.every((row) => isSelected(row)),
  )
  /** How many could be chosen at once, on this page and all others. */
  const selectableCount = computed(() =>
    selectable.value && (!options.serverPage || options.loadExportRows) ? (resultCount.value ?? 0) : 0,
  )
  const selectingListed = ref(false)
  let onScreen = true
  onScopeDispose(() => (onScreen = false))

  const contextHiddenColumns = computed(() => visibleColumns.value.filter(isFixedByContext))
  const renderedColumns = computed(() =>
    visibleColumns.value.filter((key) => !contextHiddenColumns.value.includes(key)),
  )
  const showColumnSettingButton = computed(() => !options.hideColumnSetting && columns.value.length > 0)
  const emptyState = computed<{ type: TableEmptyType }>(() => {
    if (typedSearch.value.trim()) return { type: 'search' }
    return { type: options.filterActive ? 'filter' : 'no-data' }
  })
  const filterUI = computed(() => ({ isMobile: menus.isMobile.value }))
  const showColumnModal = ref(false)

  const exporting = useTableExport(options, {
    columns,
    rows: matchingItems,
    selected,
    selectable,
    searchQuery,
    sortOption,
    applySearch,
    getRowKey,
    isListed,
  })

  // All at once, so that a changed list asks for its first page only. A remembered view brings its page last, and keeps it.
  watch([() => appliedSearch.value.trim(), sortOption, localRowsPerPage], showFirstPage, { flush: 'sync' })
  watch(() => options.queryKey, startAnew, { flush: 'sync' })
  if (options.rememberState) remember()

  watch(() => options.items, followItems)
  watch([currentPage, totalPages, () => options.loading, () => options.loadError], keepPageInRange)
  watch(() => [options.serverPage?.page, options.serverPage?.loading] as const, adoptServerPage)
  watch(matchingItems, dropMissingSelection)
  watch(queryText, sendQuery, { immediate: true })

  return {
    ...settings,
    ...menus,
    ...exporting,
    ...values,
    searchQuery,
    searchPending,
    localRowsPerPage,
    currentPage,
    totalPages,
    paginatedItems,
    resultCount,
    selectable,
    allSelected,
    hasSelected,
    selectableCount,
    selectingListed,
    contextHiddenColumns,
    renderedColumns,
    showColumnSettingButton,
    showColumnModal,
    emptyState,
    filterUI,
    root,
    applySearch,
    clearSearch,
    selectSort,
    handleSort,
    saveDefaultSortOption,
    toggleAll,
    selectListed,
    onClickColumnSettingFromMore,
    onClickExcelFromMore,
    getRowKey,
  }

  function remember() {
    const page = currentPage.value
    useListViewState(`table:${options.visibleColumnsKey ?? ''}`, {
      search: typedSearch,
      size: localRowsPerPage,
      sort: sortOption,
      ...(!pageInAddress && { page: currentPage }),
    })
    if (pageInAddress) currentPage.value = page
  }

  function dropFollowingSelection() {
    if (selectionFollowsRows.value && hasSelected.value) selected.value = []
  }

  function showFirstPage() {
    currentPage.value = 1
  }

  function startAnew() {
    showFirstPage()
    selected.value = []
  }

  function isMatching(row: Row) {
    return searchTexts.value.get(row)!.includes(searchText.value)
  }

  function isListed(key: TableRowKey) {
    const row = itemsByKey.value.get(String(key))
    return row !== undefined && (!searchText.value || isMatching(row))
  }

  function sortItems() {
    const [key, direction] = sortOption.value.split('|')
    const column = columns.value.find(({ accessorKey }) => accessorKey === key)
    return column ? sortTableRows(items.value, column, direction === 'desc') : items.value
  }

  function followItems(now: Row[] = [], before: Row[] = []) {
    const isSameList = now.length === before.length && now.every((row, i) => row === before[i])
    if (!options.serverPage && !options.rememberState && !isSameList) showFirstPage()
  }

  function keepPageInRange() {
    const isSettled = !options.serverPage && !options.loading && !options.loadError
    if (currentPage.value > totalPages.value && isSettled) currentPage.value = totalPages.value
    if (currentPage.value < 1) showFirstPage()
  }

  /** The server may answer another page than the one asked for: the list says where it is. */
  function adoptServerPage(
    [page, loading]: readonly [number?, boolean?],
    [pageBefore, wasLoading]: readonly [number?, boolean?],
  ) {
    const hasAnswered = wasLoading && !loading && !options.serverPage?.error
    if (Number.isInteger(page) && page! > 0 && (page !== pageBefore || hasAnswered)) currentPage.value = page!
  }

  function queryText() {
    if (!options.serverPage) return ''
    return JSON.stringify([
      appliedSearch.value.trim(),
      sortOption.value,
      pageSize.value,
      currentPage.value,
      options.queryKey,
    ])
  }

  function sendQuery() {
    if (!options.serverPage) return
    const [key, direction] = sortOption.value.split('|')
    ask?.({
      search: appliedSearch.value.trim(),
      ordering: key ? `${direction === 'desc' ? '-' : ''}${key}` : '',
      page_size: pageSize.value,
      page: currentPage.value,
    })
  }

  function isCountKnown() {
    const { loading, error, countReady } = options.serverPage ?? {}
    return (
      !searchPending.value && !options.loading && !options.loadError && !(loading && !countReady) && !error
    )
  }

  function isSelected(row: Row) {
    return selectedKeys.value.has(String(getRowKey(row)))
  }

  function toggleAll() {
    const { loading, error } = options.serverPage ?? {}
    if (options.loading || options.loadError || loading || error || searchPending.value) return
    const shown = paginatedItems.value.map((row) => String(getRowKey(row)))
    const keys = new Set(selectedKeys.value)
    const change = allSelected.value ? (key: string) => keys.delete(key) : (key: string) => keys.add(key)
    shown.forEach(change)
    selected.value = [...keys]
  }

  /** Every row that the list holds as it is searched and narrowed now, on whatever page. */
  async function selectListed() {
    if (selectingListed.value || !selectableCount.value) return
    const asked = queryText()
    const isSame = () => onScreen && queryText() === asked
    selectingListed.value = true
    try {
      const rows = options.serverPage
        ? await options.loadExportRows!({ scope: 'filtered', selectedIds: [], failure: NOT_SELECTED })
        : matchingItems.value
      if (isSame()) selected.value = rows.map((row) => String(getRowKey(row)))
    } catch (cause) {
      if (isSame()) notify.error(cause instanceof ClientError ? cause.message : NOT_SELECTED)
    } finally {
      selectingListed.value = false
    }
  }

  function dropMissingSelection() {
    if (options.serverPage || !selectionFollowsRows.value || !hasSelected.value) return
    const kept = selected.value.filter(isListed)
    if (kept.length < selected.value.length) selected.value = kept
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
    const fixed = options.contextColumnValues
    if (!fixed || !Object.hasOwn(fixed, key) || [undefined, null, ''].includes(fixed[key] as never))
      return false
    return items.value.every((row) => row[key] === fixed[key])
  }

  async function onClickColumnSettingFromMore() {
    menus.showDropdownMenu.value = false
    await closeTableMenus()
    showColumnModal.value = true
  }

  async function onClickExcelFromMore() {
    menus.showDropdownMenu.value = false
    await exporting.openExcelModal()
  }

  function getRowKey(row: Row | null | undefined) {
    return tableRowKey(row, options.rowKey)
  }
}
