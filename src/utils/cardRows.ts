import type { TableColumn, TableRowKey } from './tableColumn'

type Fields = Record<string, any>
const isObject = (value: unknown): value is Fields => typeof value === 'object' && value !== null

export function cardRowKey(row: unknown, rowKey: string): TableRowKey {
  if (!isObject(row)) return row as TableRowKey
  return row[rowKey] ?? row.id ?? row._id ?? JSON.stringify(row)
}

/** What a card shows of a value. */
export function cardValueText(value: unknown): unknown {
  if (Array.isArray(value))
    return (
      value
        .map(nameOf)
        .filter((item) => item !== null && item !== undefined && item !== '')
        .join(', ') || '-'
    )
  return value === null || value === undefined || value === '' ? '-' : value
}

export function searchCardRows<Row extends Fields>(
  rows: Row[],
  columns: TableColumn[],
  search: string,
): Row[] {
  const text = search.trim().toLowerCase()
  if (!text) return rows
  const keys = columns.filter(({ searchable }) => searchable !== false).map(({ accessorKey }) => accessorKey)
  return rows.filter((row) => keys.some((key) => plainText(row[key]).toLowerCase().includes(text)))
}

const korean = new Intl.Collator('ko', { numeric: true, sensitivity: 'base' })

/** By one field; rows without it count as empty text, and equal rows keep their order. */
export function sortCardRows<Row extends Fields>(
  rows: Row[],
  column: TableColumn,
  descending: boolean,
): Row[] {
  const { accessorKey: key, sortFunction = byValue } = column
  const direction = descending ? -1 : 1
  return rows.toSorted((a, b) => direction * sortFunction(a, b))

  function byValue(a: Fields, b: Fields) {
    const [one, other] = [a[key], b[key]]
    if (typeof one === 'number' && typeof other === 'number') return one - other
    return korean.compare(plainText(one), plainText(other))
  }
}

function plainText(value: unknown): string {
  if (Array.isArray(value)) return value.map(nameOf).join(' ')
  return isObject(value) ? Object.values(value).join(' ') : String(value ?? '')
}
const nameOf = (item: unknown) => (isObject(item) ? (item.name ?? item.label ?? item.value) : item)
