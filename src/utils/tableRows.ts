import { formatPhoneNumber, phoneDigits } from './phone'
import type { TableColumn, TableRowKey } from './tableColumn'

type Row = Record<string, any>
export interface TableTag {
  id?: string | number
  value?: string | number
  name: string
  color?: string
}

const korean = new Intl.Collator('ko', { numeric: true, sensitivity: 'base' })
const isBlank = (value: unknown) => value === null || value === undefined || value === ''

export function tableRowKey(row: Row | null | undefined, rowKey = 'id'): TableRowKey {
  if (!row) return ''
  return row[rowKey] ?? row.id ?? JSON.stringify(row)
}

export const formatTablePhone = (value: unknown) => formatPhoneNumber(value) || '-'

export function formatTableValue(value: unknown, blank = '-'): string | number | boolean {
  if (isBlank(value)) return blank
  if (Array.isArray(value)) return value.map(textOf).filter(Boolean).join(', ') || blank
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

/** Returns the text of each row that a search looks through: the values of all columns, visible or not. */
export function tableSearchTexts(rows: Row[], columns: TableColumn[]) {
  const isPhone = columns.map(
    ({ accessorKey: key, cellType }) => cellType === 'phone' || /^(sub_)?tel$/.test(key),
  )
  const texts = new Map<Row, string>()
  for (const row of rows) {
    let text = ''
    for (const [i, { accessorKey: key }] of columns.entries()) {
      const value = textOf(row[key])
      if (value) text += `${value}\n`
      // People can search for a phone number as it is stored, as the list shows it, or by its digits alone.
      if (value && isPhone[i]) text += `${formatTablePhone(value)}\n${phoneDigits(value)}\n`
    }
    texts.set(row, text.toLowerCase())
  }
  return texts
}

function textOf(value: unknown): string {
  if (isBlank(value)) return ''
  if (Array.isArray(value)) return value.map(textOf).join(', ')
  if (typeof value !== 'object' || value instanceof Date) return String(value)
  const { name, label, title, text } = value as Row
  return String(name ?? label ?? title ?? text ?? '')
}

/** Sorts the rows by one column. Equal rows keep their order; rows without a value come last in both directions. */
export function sortTableRows<R extends Row>(rows: R[], column: TableColumn<R>, descending: boolean): R[] {
  const direction = descending ? -1 : 1
  const { accessorKey: key, sortFunction } = column
  if (sortFunction) return [...rows].sort((a, b) => direction * sortFunction(a, b))
  return rows
    .map((row) => sortEntry(row, row[key]))
    .sort((a, b) => {
      if (a.value === null || b.value === null) return Number(a.value === null) - Number(b.value === null)
      return direction * compareEntries(a, b)
    })
    .map(({ row }) => row)
}

interface SortEntry<R> {
  row: R
  value: number | string | null
  /** The value with all digits replaced by 0, such as "000-0000-0000". Empty if it contains letters. */
  pattern: string
}

function sortEntry<R>(row: R, raw: unknown): SortEntry<R> {
  if (typeof raw === 'number' || typeof raw === 'boolean' || raw instanceof Date) {
    const number = Number(raw)
    return { row, value: Number.isNaN(number) ? null : number, pattern: '' }
  }
  const value = textOf(raw) || null
  return { row, value, pattern: value && /^[\d:./ -]+$/.test(value) ? value.replace(/\d/g, '0') : '' }
}

function compareEntries(
  { value: a, pattern }: SortEntry<unknown>,
  { value: b, pattern: other }: SortEntry<unknown>,
) {
  // Phone numbers and dates of the same format don't need the collator, which takes ten times as long.
  if ((typeof a === 'number' && typeof b === 'number') || (pattern && pattern === other))
    return a! < b! ? -1 : Number(a! > b!)
  return korean.compare(String(a), String(b))
}
