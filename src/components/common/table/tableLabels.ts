import type { TableColumn, TableFilterChip, TableSortOption } from '@/core/tableTypes'
import { ALL_ROWS } from '@/utils/tableColumn'

const DEFAULT_PAGE_SIZE = 20
const UNSORTED = '기본 순서'

export const chosenPageSize = (size: number | null | undefined) => size || DEFAULT_PAGE_SIZE
export const pageSizeLabel = (size: number | null | undefined) =>
  size === ALL_ROWS ? '전체' : `${chosenPageSize(size)}개`

interface SortChoice {
  value: TableSortOption
  label: string
}
/** Returns the choices for sorting: the list's own order, if it has a name, then every column in both directions. */
export function sortChoices(columns: TableColumn[], defaultSortLabel: string): SortChoice[] {
  const natural = defaultSortLabel ? [{ value: '', label: defaultSortLabel }] : []
  return [
    ...natural,
    ...columns.flatMap((column) => [
      { value: `${column.accessorKey}|asc`, label: `${sortName(column)} ↑` },
      { value: `${column.accessorKey}|desc`, label: `${sortName(column)} ↓` },
    ]),
  ]
}
/** Returns the name of the sort order for the toolbar. A column that isn't visible isn't named. */
export function sortLabel(option: TableSortOption, columns: TableColumn[], defaultSortLabel: string): string {
  if (!option) return defaultSortLabel || UNSORTED
  const [key, direction] = option.split('|')
  const column = columns.find(({ accessorKey }) => accessorKey === key)
  return column ? `${sortName(column)} ${direction === 'desc' ? '↓' : '↑'}` : '정렬'
}
/** Returns the sort order that the list starts with: the user's own, else the screen's if its column is visible. */
export function effectiveDefaultSort(
  saved: TableSortOption,
  initial: TableSortOption,
  sortable: TableColumn[],
  visibleColumns: string[],
): TableSortOption {
  if (saved) return saved
  const [key = '', direction, ...rest] = initial.split('|')
  const isWellFormed = !rest.length && (direction === 'asc' || direction === 'desc')
  const isOnScreen = visibleColumns.includes(key) && sortable.some(({ accessorKey }) => accessorKey === key)
  return isWellFormed && isOnScreen ? initial : ''
}
export const defaultSortName = (option: TableSortOption, choices: SortChoice[], defaultSortLabel: string) =>
  choices.find(({ value }) => value === option)?.label || defaultSortLabel || UNSORTED

export const filterDescription = (chips: TableFilterChip[]) =>
  chips.length ? `필터 ${chips.length}개 적용: ${chips.map(({ label }) => label).join(', ')}` : undefined

function sortName({ sortHeader, header, accessorKey }: TableColumn) {
  return sortHeader || header || accessorKey
}
