import { computed, ref, watch, type Ref } from 'vue'
import type { TableColumn, TableEmptyType, TableSortOption } from '@/core/tableTypes'
import { cardRowKey, searchCardRows, sortCardRows } from '@/utils/cardRows'
import { ALL_ROWS } from '@/utils/tableColumn'
import { useTableExport } from './useTableExport'
import { useTableMenus } from './useTableMenus'
import { useListViewState } from '../useListViewState'

interface CardTableOptions<Row extends Record<string, any>> {
  columns: TableColumn[]
  listColumns: TableColumn[]
  items: Row[]
  rowKey: string
  loading?: boolean
  loadError: string
  initialSortOption: TableSortOption
  rememberState?: boolean
  visibleColumnsKey: string
  viewPreferenceKey: string
  filterActive?: boolean
  isFiltered?: boolean
  exportFilename?: string
}

/** A list whose rows are all at hand: searched, sorted, paged and exported here. */
export function useCardTable<Row extends Record<string, any>>(
  options: Readonly<CardTableOptions<Row>>,
  searchModel: Ref<string>,
) {
  const search = ref(searchModel.value)
  const menus = useTableMenus()
  const sortOption = ref(options.initialSortOption)
  const rowsPerPage = ref(20)
  const currentPage = ref(1)
  const showColumnModal = ref(false)
  /** A remembered page waits for the rows that it was a page of. */
  let awaitsRows = Boolean(options.rememberState) && !options.items.length
  if (options.rememberState)
    useListViewState(`card-table:${options.visibleColumnsKey}`, {
      search,
      size: rowsPerPage,
      sort: sortOption,
      page: currentPage,
    })

  watch(search, (text) => (searchModel.value = text), { immediate: true })
  watch(searchModel, (text) => (search.value = text))

  const sortableColumns = computed(() => {
    const byKey = new Map<string, TableColumn>()
    for (const column of [...options.columns, ...(options.viewPreferenceKey ? options.listColumns : [])])
      if (column.sortable) byKey.set(column.accessorKey, { ...byKey.get(column.accessorKey), ...column })
    return [...byKey.values()]
  })
  const matchingRows = computed(() => searchCardRows(options.items, options.columns, search.value))
  const rows = computed(() => {
    const [key, direction] = sortOption.value.split('|')
    const column = sortableColumns.value.find(({ accessorKey }) => accessorKey === key)
    return key
      ? sortCardRows(matchingRows.value, column ?? { accessorKey: key }, direction === 'desc')
      : matchingRows.value
  })
  const totalPages = computed(() =>
    rowsPerPage.value === ALL_ROWS ? 1 : Math.max(1, Math.ceil(rows.value.length / rowsPerPage.value)),
  )
  const pageRows = computed(() => {
    if (rowsPerPage.value === ALL_ROWS) return rows.value
    const start = (currentPage.value - 1) * rowsPerPage.value
    return rows.value.slice(start, start + rowsPerPage.value)
  })
  const isSettled = computed(() => !options.loading && !options.loadError)
  const resultCount = computed(() => (isSettled.value ? rows.value.length : null))
  const emptyType = computed<TableEmptyType>(() => {
    if (search.value.trim()) return 'search'
    return options.filterActive || options.isFiltered ? 'filter' : 'no-data'
  })
  const exporting = useTableExport({
    columns: computed(() => options.columns),
    rows,
    searchQuery: search,
    sortOption,
    filename: () => options.exportFilename,
  })

  watch([search, rowsPerPage], () => (currentPage.value = 1))
  watch(() => options.items, followItems)
  watch([currentPage, totalPages, isSettled], keepPageInRange)
  watch(
    () => options.initialSortOption,
    (initial) => (sortOption.value ||= initial),
  )
  return {
    ...menus,
    ...exporting,
    search,
    sortOption,
    rowsPerPage,
    currentPage,
    totalPages,
    sortableColumns,
    rows,
    pageRows,
    isSettled,
    resultCount,
    emptyType,
    showColumnModal,
    getRowKey,
    stepSort,
  }

  function getRowKey(row: unknown) {
    return cardRowKey(row, options.rowKey)
  }
  function followItems() {
    menus.showDropdownMenu.value = menus.showSortMenu.value = false
    if (!awaitsRows) currentPage.value = 1
    awaitsRows &&= !options.items.length && !isSettled.value
    keepPageInRange()
  }
  function keepPageInRange() {
    if (isSettled.value && !awaitsRows && currentPage.value > totalPages.value)
      currentPage.value = totalPages.value
  }
  /** A header steps its column from ascending over descending back to the given order. */
  function stepSort({ accessorKey: key, sortable }: TableColumn) {
    if (!sortable) return
    if (sortOption.value === `${key}|asc`) sortOption.value = `${key}|desc`
    else sortOption.value = sortOption.value === `${key}|desc` ? '' : `${key}|asc`
  }
}
