import { computed, ref, toValue, watch } from 'vue'
import type { TableColumn, TableSortOption } from '@/core/tableTypes'
import { readStored, writeStored } from '@/utils/storedText'
import type { TableOptions } from './useTable'

/** A list's visible columns and sort order, which the browser remembers. */
export function useTableSettings(
  options: Pick<TableOptions, 'columns' | 'key' | 'hideColumnSetting' | 'defaultSort'>,
) {
  const { defaultSort = '', hideColumnSetting } = options
  const columns = computed(() => toValue(options.columns))
  const keysNow = () => columns.value.map(({ accessorKey }) => accessorKey)
  const visibleKey = () => toValue(options.key)
  const sortKey = () => `BaseTable_sort:${visibleKey()}`

  const visibleColumns = ref<string[]>([])
  const savedSortOption = ref('')
  const sortOption = ref('')

  const sortableColumnsAll = computed(() => columns.value.filter(({ sortable }) => sortable))
  const sortableColumns = computed(() => sortableColumnsAll.value.filter(isVisible))

  /** Columns that the current tab doesn't have, and whether they show when they return. */
  const elsewhere = new Map<string, boolean>()
  let known: string[] = []

  watch(visibleColumns, keepChoice, { deep: true, flush: 'sync' })
  begin()
  watch(keysNow, followColumns)

  return {
    columns,
    visibleColumns,
    defaultSort,
    savedSortOption,
    sortOption,
    sortableColumns,
    sortableColumnsAll,
    begin,
    nextSort,
    saveDefaultSort,
    resetVisibleColumns,
  }

  /** Loads the stored columns and sort order of this list. */
  function begin() {
    // Clear the previous list's sort order first: if its column is missing here, this list's stored order would be deleted.
    sortOption.value = savedSortOption.value = ''
    elsewhere.clear()
    known = keysNow()
    visibleColumns.value = storedColumns()
    savedSortOption.value = storedSort()
    sortOption.value = startingSort()
  }

  function storedColumns() {
    const stored = hideColumnSetting ? undefined : parseList(readStored(visibleKey()))
    const chosen = stored?.filter((key) => known.includes(key)) ?? []
    return chosen.length ? withName(chosen) : defaultColumns()
  }

  function defaultColumns() {
    const shown = columns.value.filter(({ defaultVisible }) => defaultVisible !== false)
    return withName(shown.map(({ accessorKey }) => accessorKey))
  }

  /** The column with the names always shows. */
  function withName(keys: string[]) {
    return [...new Set(keysNow().includes('name') && !keys.includes('name') ? ['name', ...keys] : keys)]
  }

  function isVisible({ accessorKey }: TableColumn) {
    return visibleColumns.value.includes(accessorKey)
  }

  /** Returns the option, or '' if its column is hidden or can't be sorted. */
  function validSort(option: TableSortOption) {
    const [key, direction, ...rest] = option.split('|')
    const column = columns.value.find(({ accessorKey }) => accessorKey === key)
    const isDirection = direction === 'asc' || direction === 'desc'
    return isDirection && !rest.length && column?.sortable && isVisible(column) ? option : ''
  }

  function storedSort() {
    const stored = readStored(sortKey())
    const valid = validSort(stored ?? '')
    if (stored !== null && !valid) writeStored(sortKey(), null)
    return valid
  }

  function startingSort() {
    return savedSortOption.value || validSort(defaultSort)
  }

  function keepChoice() {
    storeColumns()
    dropHiddenSorts()
  }

  function storeColumns() {
    const back = [...elsewhere].flatMap(([key, isShown]) => (isShown ? key : []))
    writeStored(visibleKey(), JSON.stringify([...visibleColumns.value, ...back]))
  }

  function dropHiddenSorts() {
    if (savedSortOption.value && !isSortShown(savedSortOption.value)) {
      savedSortOption.value = ''
      writeStored(sortKey(), null)
    }
    if (sortOption.value && !isSortShown(sortOption.value)) sortOption.value = startingSort()
  }

  function isSortShown(option: TableSortOption) {
    return visibleColumns.value.includes(option.split('|')[0]!)
  }

  /** Columns that are added later, such as the subjects of an exam, get the same default visibility. */
  function followColumns(keys: string[]) {
    if (keys.length === known.length && keys.every((key) => known.includes(key))) return
    for (const key of known) elsewhere.set(key, visibleColumns.value.includes(key))
    const usual = defaultColumns()
    const shown = keys.filter((key) => elsewhere.get(key) ?? usual.includes(key))
    for (const key of keys) elsewhere.delete(key)
    known = keys
    visibleColumns.value = shown
    if (!sortOption.value) sortOption.value = startingSort()
  }

  /** Switches a column from ascending to descending to the original order. */
  function nextSort({ accessorKey: key }: TableColumn) {
    if (sortOption.value === `${key}|asc`) return `${key}|desc`
    return sortOption.value === `${key}|desc` ? '' : `${key}|asc`
  }

  function saveDefaultSort(option: TableSortOption) {
    savedSortOption.value = validSort(option)
    writeStored(sortKey(), savedSortOption.value || null)
    return startingSort()
  }

  function resetVisibleColumns() {
    writeStored(visibleKey(), null)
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
