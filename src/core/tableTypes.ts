import type { RouteLocationRaw } from 'vue-router'

import type { TableRowKey } from '@/utils/tableColumn'

export type { TableColumn, TableExportRequest, TableRowKey } from '@/utils/tableColumn'

/** "<accessorKey>|asc" or "<accessorKey>|desc"; the empty text keeps the given order. */
export type TableSortOption = string

/** Query that a server-paged list sends to its screen. */
export interface BaseTableQuery {
  search: string
  /** "field", "-field" or empty. */
  ordering: string
  /** 20, 50 or 100; -1 for all rows. */
  page_size: number
  page: number
}
export interface PagedListPage<Row> {
  results: Row[]
  count: number
  page: number
  page_size: number
  [summary: string]: unknown
}
export interface ServerPageState {
  count: number
  page: number
  loading: boolean
  error: string
  /** The shown `count` belongs to the current search. */
  countReady?: boolean
  [summary: string]: unknown
}

export type TableExportScope = 'filtered' | 'selected'
interface TableExportRowsRequest {
  scope: TableExportScope
  selectedIds: TableRowKey[]
  projection?: string
  /** Message after a failure. The default is about an Excel file. */
  failure?: string
}
export type LoadExportRows<Row = any> = (request: TableExportRowsRequest) => Promise<Row[]>

/** An entry in the menu of further actions of a list. */
export interface TableMenuAction {
  label: string
  actionIcon?: string
  disabled?: boolean
  onSelect?: (event: Event) => void
  /** Page that opens after `onSelect`. */
  to?: RouteLocationRaw
  mobileOnly?: boolean
}
/** An action for one record of the list. */
export interface RowAction {
  label: string
  icon: string
  color?: 'error'
  /** Shows the label beside the icon in tables. For actions that are used every day. */
  named?: boolean
  /** Reason why this record doesn't allow the action. */
  refusal?: string
  /** Another action is running: the button does nothing, but keeps the focus. */
  paused?: boolean
  run: () => unknown
}
/** An active filter, which can be removed beside the search. */
export interface TableFilterChip {
  id: string | number
  label: string
  disabled?: boolean
  clear: () => void
}
/** An action for the selected rows. */
export interface BulkAction {
  label: string
  icon?: string
  onSelect: () => void
  color?: 'primary' | 'secondary' | 'success' | 'info' | 'warning' | 'error' | 'neutral'
  disabled?: boolean
}
export type TableEmptyType = 'search' | 'filter' | 'no-data'
/** A possible recipient of a message: a member, whose phone number the server knows, or a phone number. */
export type MessageTarget = {
  name?: string
  /**
   * Whether it is a former member. Leave it out if the list doesn't tell: it is then looked up. `perhaps`: the list shows the
   * status without a last day, so it is looked up, too, but counts as former if that fails.
   */
  hasLeft?: boolean | 'perhaps'
  /** Another reason why a message to all may not concern this person, such as "참가 취소". */
  warning?: string
} & ({ memberId: string | number } | { tel?: string | null })
