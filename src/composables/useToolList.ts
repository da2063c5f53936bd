import { computed, ref, type MaybeRefOrGetter } from 'vue'
import type { TableColumn, TableSortOption } from '@/core/tableTypes'
import type { FetchPage } from './table/fetchAllPages'
import type { ListFilters } from './table/useListFilters'
import { useToolRecords } from './useToolRecords'
import { useToolTable } from './useToolTable'

export interface ToolListOptions<Row> {
  columns: MaybeRefOrGetter<TableColumn<Row>[]>
  fetchPage: FetchPage
  /** Read with every page on screen, so that both tell of the same moment: what the user may do here, say. */
  readAlong?: (signal: AbortSignal) => Promise<unknown>
  filters?: ListFilters
  /** What narrows the list besides search and filters: a member, say. */
  query?: () => Record<string, unknown>
  /** What the list is about: nothing of another one stays on screen. */
  scope?: () => unknown
  /** Names the list in the browser's storage in place of its route. */
  key?: string
  /** Columns that the server can order by. */
  sortKeys?: readonly string[]
  defaultSort?: TableSortOption
  /** Name of the server's own order. */
  defaultSortLabel?: string
  /** Offers list or gallery, and names the stored choice. */
  viewPreferenceKey?: string
  /** Of the file with all records; without it there is none. */
  filename?: string
}
export type ToolList<Row = any> = ReturnType<typeof useToolList<Row>>

/** An extension's list out of one declaration: its rows, what narrows them, and the file of them all. `ToolList` shows it. */
export function useToolList<Row>(options: ToolListOptions<Row>) {
  const { columns, fetchPage, readAlong, filters, query: narrowed, scope, filename, ...look } = options
  const search = ref('')
  const page = ref(1)
  const query = () => ({ ...filters?.query.value, ...narrowed?.(), search: search.value.trim() })
  const table = useToolTable(columns as MaybeRefOrGetter<TableColumn[]>, {
    ...look,
    page,
    export: { fetchPage, query, filename, enabled: !!filename },
  })
  table.remember({ search })
  const records = useToolRecords<Row>(table, { page, fetchPage: readPage, query, scope, tellsReason: true })
  const isFiltered = computed(
    () =>
      !!search.value.trim() ||
      !!filters?.chips.value.length ||
      Object.values(narrowed?.() ?? {}).some(Boolean),
  )
  return { search, filters, query, table, records, isFiltered }

  async function readPage(params: Record<string, unknown>, signal: AbortSignal) {
    const [rows] = await Promise.all([fetchPage(params, signal), readAlong?.(signal)])
    return rows
  }
}
