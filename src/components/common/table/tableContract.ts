import type { Slots } from 'vue'
import type { Table } from '@/composables/table/useTable'
import type { RowAction, TableEmptyType, TableFilterChip, TableMenuAction } from '@/core/tableTypes'
import type { TableToolbarProps } from './toolbarContract'

export interface BaseTableProps<Row extends Record<string, any>> {
  /** Of `useTable`. */
  list: Table<Row>
  /** Where the toolbar differs from the usual one. */
  toolbar?: TableToolbarProps
  /** Names the table for those who hear it. */
  tableLabel?: string
  selectionUnit?: string
  menuActions?: TableMenuAction[]
  activeFilters?: TableFilterChip[]
  mobileTitleKey?: string
  /** Cards show what the actions' cell draws, without a menu. */
  mobileActionsInline?: boolean
  /** What the rows are: "직원", "납부 내역". */
  emptyLabel?: string
  emptyTitle?: string
  emptyDescription?: string
  /** Why there are no rows, where search and filters don't say it. */
  emptyType?: TableEmptyType
  hideExcelDownload?: boolean
  openMemberModal?: ((row: Row) => void) | null
  statusBarClass?: ((status: any) => string | undefined) | null
  nameLabelFallback?: string
  /** Stands where a row has no value. */
  blank?: string
  editAction?: ((row: Row) => void) | null
  deleteAction?: ((row: Row) => void) | null
  /** Listened to as the event `row-click`: a press on a row, though not on one of its controls. */
  onRowClick?: ((row: Row) => void) | null
  /** In place of the two above, where more can be done or not always. */
  rowActions?: ((row: Row) => RowAction[]) | null
  /** Cells by their slots' names, of an owner that hands on what its own owner draws. */
  cells?: Slots
}
