import type { Slots } from 'vue'
import type { Table } from '@/composables/table/useTable'
import type { RowAction, TableEmptyType, TableFilterChip, TableMenuAction } from '@/core/tableTypes'
import type { TableToolbarProps } from './toolbarContract'

export interface BaseTableProps<Row extends Record<string, any>> {
  /** Returned by `useTable`. */
  list: Table<Row>
  /** Differences from the default toolbar. */
  toolbar?: TableToolbarProps
  /** Name of the table for screen readers. */
  tableLabel?: string
  selectionUnit?: string
  menuActions?: TableMenuAction[]
  activeFilters?: TableFilterChip[]
  mobileTitleKey?: string
  /** Cards show the row's actions themselves instead of a menu. */
  mobileActionsInline?: boolean
  /** Name of the rows, such as "직원" or "납부 내역". */
  emptyLabel?: string
  emptyTitle?: string
  emptyDescription?: string
  /** Reason why the table is empty. By default it is derived from the search and filters. */
  emptyType?: TableEmptyType
  hideExcelDownload?: boolean
  openMemberModal?: ((row: Row) => void) | null
  statusBarClass?: ((status: any) => string | undefined) | null
  nameLabelFallback?: string
  /** Shown in cells without a value, such as "—". */
  blank?: string
  editAction?: ((row: Row) => void) | null
  deleteAction?: ((row: Row) => void) | null
  /** Handles the event `row-click`: the user has pressed a row, but none of its controls. */
  onRowClick?: ((row: Row) => void) | null
  /** Returns a row's actions. Replaces `editAction` and `deleteAction` if there are others, or if rows differ. */
  rowActions?: ((row: Row) => RowAction[]) | null
  /** Slots for the cells, by name. For a component that passes on the slots it was given. */
  cells?: Slots
}
