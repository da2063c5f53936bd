import type { RouteLocationRaw } from 'vue-router'

import type { TableRowKey } from '@/utils/tableColumn'

export type { TableColumn, TableExportRequest, TableRowKey } from '@/utils/tableColumn'

/** "<accessorKey>|asc" or "<accessorKey>|desc"; the empty text keeps the given order. */
export type TableSortOption = string

/** What a server-paged list asks its screen for. */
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
  page_size?: number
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
  /** What people read when the rows are for something else than a file. */
  failure?: string
}
export type LoadExportRows<Row = any> = (request: TableExportRowsRequest) => Promise<Row[]>

/** One task of a list's more menu. */
export interface TableMenuAction {
  label: string
  actionIcon?: string
  disabled?: boolean
  onSelect?: (event: Event) => void
  /** Opened after `onSelect`. */
  to?: RouteLocationRaw
  mobileOnly?: boolean
}
/** One thing that can be done with a record of the list. */
export interface RowAction {
  label: string
  icon: string
  color?: 'error'
  /** Done every day: in tables its label stands beside the icon. */
  named?: boolean
  /** Why this record doesn't allow it. */
  refusal?: string
  /** Another task is under way: the button does nothing, but keeps the focus. */
  paused?: boolean
  run: () => unknown
}
/** One filter in force, removable beside the search. */
export interface TableFilterChip {
  id: string | number
  label: string
  disabled?: boolean
  clear: () => void
}
/** One operation on the selected rows. */
export interface BulkAction {
  label: string
  icon?: string
  onSelect: () => void
  color?: 'primary' | 'secondary' | 'success' | 'info' | 'warning' | 'error' | 'neutral'
  disabled?: boolean
}
export type TableEmptyType = 'search' | 'filter' | 'no-data'
/** A person whom a message may reach: a member, whose number the server knows, or a number at hand. */
export type MessageTarget = {
  name?: string
  hasLeft?: boolean
  /** Why else a message to all hardly means them, such as "참가 취소". */
  misfit?: string
} & ({ memberId: string | number } | { tel?: string | null })
