import type { TableColumn, TableRowKey } from './tableColumn'

type Row = Record<string, any>
export interface TableTag {
  id?: string | number
  value?: string | number
  name: string
  color?: string
}

const isBlank = (value: unknown) => value === null || value === undefined || value === ''

export function tableRowKey(row: Row | null | undefined, rowKey = 'id'): TableRowKey {
  if (!row) return ''
  return row[rowKey] ?? row.id ?? JSON.stringify(row)
}

export function formatTablePhone(value: unknown) {
  const digits = String(value ?? '').replace(/\D/g, '')
  if (!digits) return '-'
  if (digits.length === 11) return digits.replace(/(...)(....)(....)/, '$1-$2-$3')
  if (digits.length === 10)
    return digits.replace(digits.startsWith('02') ? /(..)(....)(....)/ : /(...)(...)(....)/, '$1-$2-$3')
  return String(value)
}

export function formatTableValue(value: unknown): string | number | boolean {
  if (isBlank(value)) return '-'
  if (Array.isArray(value)) return value.join(', ') || '-'
  return typeof value === 'object' ? JSON.stringify(value) : (value as string | number | boolean)
}

export function tableAddress({ address, address_detail: detail }: Row) {
  return (
    [address, detail]
      .map((part) => String(part ?? '').trim())
      .filter(Boolean)
      .join(' ') || '-'
  )
}

export function tableTags(row: Row): TableTag[] {
  return [row.tags_detail, row.tags].find(Array.isArray) ?? []
}

/** Rows in which some column, visible or not, holds the text. */
export function searchTableRows<R extends Row>(rows: R[], columns: TableColumn[], search: string) {
  const text = search.trim().toLowerCase()
  if (!text) return rows
  return rows.filter((row) => columns.some((column) => searchText(row, column).includes(text)))
}

/** A phone number is found both as it is stored and as the list shows it. */
function searchText(row: Row, { accessorKey: key, cellType }: TableColumn) {
  const text = textOf(row[key])
  const isPhone = text && (cellType === 'phone' || key === 'tel' || key === 'sub_tel')
  return (isPhone ? `${text} ${formatTablePhone(text)}` : text).toLowerCase()
}

function textOf(value: unknown): string {
  if (isBlank(value)) return ''
  if (Array.isArray(value)) return value.map(textOf).join(', ')
  if (typeof value !== 'object' || value instanceof Date) return String(value)
  const { name, label, title, text } = value as Row
  return String(name ?? label ?? title ?? text ?? '')
}

const korean = new Intl.Collator('ko', { numeric: true, sensitivity: 'base' })

/** In the order of one column; equal rows keep theirs, and rows without a value come last either way. */
export function sortTableRows<R extends Row>(rows: R[], column: TableColumn<R>, descending: boolean): R[] {
  const direction = descending ? -1 : 1
  const { accessorKey: key, sortFunction } = column
  if (sortFunction) return [...rows].sort((a, b) => direction * sortFunction(a, b))
  const entries = rows.map((row) => ({ row, value: sortValue(row[key]) }))
  entries.sort((a, b) => {
    if (a.value === null || b.value === null) return Number(a.value === null) - Number(b.value === null)
    return direction * compareValues(a.value, b.value)
  })
  return entries.map(({ row }) => row)
}

function sortValue(value: unknown): number | string | null {
  if (typeof value === 'number') return Number.isNaN(value) ? null : value
  if (typeof value === 'boolean' || value instanceof Date) return Number(value)
  return textOf(value) || null
}

function compareValues(a: number | string, b: number | string) {
  return typeof a === 'number' && typeof b === 'number' ? a - b : korean.compare(String(a), String(b))
}
