import { seoulMinute } from './dates'
import type { TableColumn } from './tableColumn'
import type { StyledCell } from './workbook/write'

type TableCell = string | number | Date | StyledCell
export type CellTable = TableCell[][]

/** Spreadsheets can't store earlier dates. */
const FIRST_DAY = Date.UTC(1900, 0)
const NAMES_OF_OBJECTS = ['name', 'label', 'title', 'text']

/** Returns the columns that a file can contain. The export dialog offers the same ones. */
export const exportableColumns = <Row>(columns: readonly TableColumn<Row>[]) =>
  columns.filter(
    ({ sortOnly, cellType = '' }) => !sortOnly && !['photo', 'actions', 'select'].includes(cellType),
  )

/**
 * Whether the column becomes two in the file, street and details, as an address does. If both were in one
 * cell, importing the file again would add the details a second time.
 */
const isAddress = ({ accessorKey, exportValue }: TableColumn) => accessorKey === 'address' && !exportValue

export const headerCells = (columns: readonly TableColumn[]): TableCell[] =>
  columns.flatMap((column) => {
    const header = column.header || column.accessorKey
    return isAddress(column) ? [header, '상세 주소'] : header
  })

export const rowCells = (row: any, columns: readonly TableColumn[]): TableCell[] =>
  columns.flatMap((column) => {
    const { accessorKey, cellType, exportValue } = column
    if (isAddress(column)) return [toCell(row.address), toCell(row.address_detail)]
    const value = exportValue
      ? exportValue(row)
      : accessorKey.split('.').reduce((part, key) => part?.[key], row)
    const cell = toCell(value)
    if (typeof cell === 'string')
      return cell && ((cellType === 'amount' && amountIn(cell)) || dateIn(cell) || cell)
    return typeof cell === 'number' && cellType === 'amount' ? { amount: cell } : cell
  })

/** Parses "150,000원", or a number that the server sends as text. */
const amountIn = (text: string): StyledCell | undefined =>
  /^-?[\d,]+(\.\d+)?원?$/.test(text) ? { amount: Number(text.replace(/[,원]/g, '')) } : undefined

/** Also matches dates as screens show them: "2026.03.04", "2026. 3. 4. 14:05". */
const DATE = /^(\d{4})(?:-|\. ?)(\d\d?)(?:-|\. ?)(\d\d?)\.?(?:[T ]+(\d\d:\d\d)(.*))?$/
function dateIn(text: string): TableCell | undefined {
  const [, year, month, day, clock, zone = ''] = DATE.exec(text) ?? []
  if (!year) return undefined
  const date = `${year}-${month!.padStart(2, '0')}-${day!.padStart(2, '0')}`
  const start = new Date(`${date}T00:00Z`)
  if (!(start.getTime() > FIRST_DAY) || !start.toISOString().startsWith(date)) return undefined
  if (!clock) return start
  const time = new Date(`${seoulMinute(`${date}T${clock}${zone}`)}Z`)
  return Number.isNaN(time.getTime()) ? undefined : { time }
}

function toCell(value: unknown): string | number {
  // Users search their sheets for ordinary spaces, not for non-breaking ones.
  if (typeof value === 'string') return value.replaceAll('\u00a0', ' ')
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
