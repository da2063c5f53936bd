import { computed, ref, watch } from 'vue'
import type { TableColumn, TableSortOption } from '@/core/tableTypes'
import { readStored, writeStored } from '@/utils/storedText'

interface TableSettingsOptions {
  columns?: TableColumn[]
  visibleColumnsKey?: string
  hideColumnSetting?: boolean
  initialSortOption?: TableSortOption
}

/** Which columns of a list show and how it is sorted; the browser keeps both choices. */
export function useTableSettings(options: Readonly<TableSettingsOptions>) {
  const columns = computed(() => options.columns ?? [])
  const visibleKey = options.visibleColumnsKey || `BaseTable_visible:${location.pathname}`
  const sortKey = `BaseTable_sort:${options.visibleColumnsKey || location.pathname}`

  const visibleColumns = ref(storedColumns())
  const savedSortOption = ref(storedSort())
  const initialSortOption = computed(() => options.initialSortOption ?? '')
  const sortOption = ref(startingSort())

  const sortableColumnsAll = computed(() => columns.value.filter(({ sortable }) => sortable))
  const sortableColumns = computed(() => sortableColumnsAll.value.filter(isVisible))
  const sortOptionLabel = computed(() => sortLabel(sortOption.value, sortableColumns.value))
  const sortOptionLabelAll = computed(() => sortLabel(savedSortOption.value, sortableColumnsAll.value))

  /** Of columns that are not here now, as those of another tab: whether they show once they are back. */
  const elsewhere = new Map<string, boolean>()

  storeColumns()
  watch(visibleColumns, keepChoice, { deep: true, flush: 'sync' })
  watch(() => columns.value.map(({ accessorKey }) => accessorKey), followColumns)

  return {
    columns,
    visibleColumns,
    savedSortOption,
    initialSortOption,
    sortOption,
    sortableColumns,
    sortableColumnsAll,
    sortOptionLabel,
    sortOptionLabelAll,
    nextSort,
    saveDefaultSort,
    resetVisibleColumns,
  }

  function storedColumns() {
    const stored = options.hideColumnSetting ? undefined : parseList(readStored(visibleKey))
    const known = columns.value.map(({ accessorKey }) => accessorKey)
    const chosen = stored?.filter((key) => known.includes(key)) ?? []
    return chosen.length ? withName(chosen) : defaultColumns()
  }

  function defaultColumns() {
    const shown = columns.value.filter(({ defaultVisible }) => defaultVisible !== false)
    return withName(shown.map(({ accessorKey }) => accessorKey))
  }

  /** No list goes without its names. */
  function withName(keys: string[]) {
    const isMissing =
      !keys.includes('name') && columns.value.some(({ accessorKey }) => accessorKey === 'name')
    return [...new Set(isMissing ? ['name', ...keys] : keys)]
  }

  function isVisible({ accessorKey }: TableColumn) {
    return visibleColumns.value.includes(accessorKey)
  }

  /** The option itself, or nothing when no visible column can be sorted by it. */
  function validSort(option: TableSortOption) {
    const [key, direction, ...rest] = option.split('|')
    const column = columns.value.find(({ accessorKey }) => accessorKey === key)
    const isDirection = direction === 'asc' || direction === 'desc'
    return isDirection && !rest.length && column?.sortable && isVisible(column) ? option : ''
  }

  function storedSort() {
    const stored = readStored(sortKey)
    const valid = validSort(stored ?? '')
    if (stored !== null && !valid) writeStored(sortKey, null)
    return valid
  }

  function startingSort() {
    return savedSortOption.value || validSort(initialSortOption.value)
  }

  function keepChoice() {
    storeColumns()
    dropHiddenSorts()
  }

  function storeColumns() {
    const back = [...elsewhere].flatMap(([key, isShown]) => (isShown ? key : []))
    writeStored(visibleKey, JSON.stringify([...visibleColumns.value, ...back]))
  }

  function dropHiddenSorts() {
    if (savedSortOption.value && !isSortShown(savedSortOption.value)) {
      savedSortOption.value = ''
      writeStored(sortKey, null)
    }
    if (sortOption.value && !isSortShown(sortOption.value)) sortOption.value = startingSort()
  }

  function isSortShown(option: TableSortOption) {
    return visibleColumns.value.includes(option.split('|')[0]!)
  }

  /** Columns that the screen learns of later (the subjects of an exam) show like those known from the start. */
  function followColumns(keys: string[], before: string[]) {
    const isNew = (key: string) => !before.includes(key)
    if (keys.length === before.length && !keys.some(isNew)) return
    for (const key of before) elsewhere.set(key, visibleColumns.value.includes(key))
    const usual = defaultColumns()
    const shown = keys.filter((key) => elsewhere.get(key) ?? usual.includes(key))
    for (const key of keys) elsewhere.delete(key)
    visibleColumns.value = shown
    if (!sortOption.value) sortOption.value = startingSort()
  }

  /** A header steps its column from ascending over descending back to the given order. */
  function nextSort({ accessorKey: key }: TableColumn) {
    if (sortOption.value === `${key}|asc`) return `${key}|desc`
    return sortOption.value === `${key}|desc` ? '' : `${key}|asc`
  }

  function saveDefaultSort(option: TableSortOption) {
    savedSortOption.value = validSort(option)
    writeStored(sortKey, savedSortOption.value || null)
    return startingSort()
  }

  function resetVisibleColumns() {
    writeStored(visibleKey, null)
    visibleColumns.value = defaultColumns()
    sortOption.value = startingSort()
  }
}

function parseList(text: string | null): string[] | undefined {
  try {
    const value: unknown = JSON.parse(text ?? '')
    return Array.isArray(value) ? value : undefined
  } catch {
    return undefined
  }
}

function sortLabel(option: TableSortOption, columns: TableColumn[]) {
  const [key, direction] = option.split('|')
  const column = columns.find(({ accessorKey }) => accessorKey === key)
  return column ? `${column.header ?? key} ${direction === 'desc' ? '↓' : '↑'}` : ''
}
