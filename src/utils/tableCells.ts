import type { TableColumn } from './tableColumn'

type TableCell = string | number
export type CellTable = TableCell[][]

const NEVER_BY_THEMSELVES = [
  'actions',
  'action',
  'selected',
  'select',
  'selection',
  'photo',
  'photo_url',
  'avatar',
]
const NAMES_OF_OBJECTS = ['name', 'label', 'title', 'text']

/** The columns that a file may hold; the export dialog offers exactly these. */
export const exportableColumns = <Row>(columns: readonly TableColumn<Row>[]) =>
  columns.filter(
    (column) =>
      column.exportable !== false &&
      column.export !== false &&
      !column.sortOnly &&
      (column.accessorKey || column.exportValue) &&
      (column.exportable ||
        !(
          NEVER_BY_THEMSELVES.includes(column.accessorKey) ||
          column.cellType === 'photo' ||
          column.cellType === 'actions'
        )),
  )

export const headerCells = (columns: readonly TableColumn[]): TableCell[] =>
  columns.map(({ exportHeader, header, accessorKey }) => exportHeader || header || accessorKey || '')

export const rowCells = (row: any, columns: readonly TableColumn[]): TableCell[] =>
  columns.map(({ accessorKey, exportValue }) => {
    if (exportValue) return toCell(exportValue(row))
    if (accessorKey === 'address') return [row.address, row.address_detail].filter(Boolean).join(' ')
    return toCell(accessorKey.split('.').reduce((value, key) => value?.[key], row))
  })

function toCell(value: unknown): TableCell {
  if (typeof value === 'string') return value
  if (typeof value === 'number') return Number.isFinite(value) ? value : ''
  if (typeof value === 'boolean') return value ? '예' : '아니오'
  if (typeof value !== 'object' || value === null) return ''
  if (value instanceof Date) return Number.isNaN(value.getTime()) ? '' : value.toISOString()
  if (Array.isArray(value))
    return value
      .map(toCell)
      .filter((cell) => cell !== '')
      .join(', ')
  const record = value as Record<string, unknown>
  const name = NAMES_OF_OBJECTS.find((key) => record[key] != null && typeof record[key] !== 'object')
  return name ? toCell(record[name]) : ''
}
