import type { Ref } from 'vue'
import type { BaseTableQuery, LoadExportRows, ServerPageState, TableRowKey } from '@/core/tableTypes'

/** Where a list page has its rows from: `usePagedList` when the server searches, sorts and pages, else `useWholeList`. */
export interface ListSource<Row> {
  /** All rows, or those of the current page. */
  rows: Readonly<Ref<Row[]>>
  selectedIds: Ref<TableRowKey[]>
  selectedRows: Readonly<Ref<Row[]>>
  reload: () => unknown

  loading?: Readonly<Ref<boolean>>
  error?: Readonly<Ref<string>>

  serverPage?: Readonly<Ref<ServerPageState>>
  queryKey?: Readonly<Ref<string>>
  loadPage?: (query: BaseTableQuery) => unknown
  loadExportRows?: LoadExportRows<Row>
}

/** The rows on screen can't be worked with: they are loading, or could not be read. */
export function isListBlocked<Row>({ loading, error, serverPage }: ListSource<Row>) {
  return Boolean(loading?.value || error?.value || serverPage?.value.loading || serverPage?.value.error)
}
