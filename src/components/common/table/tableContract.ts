import type { Slots } from 'vue'
import type { BaseTableOptions, useBaseTable } from '@/composables/table/useBaseTable'
import type { MessageTarget, RowAction, TableFilterChip, TableMenuAction } from '@/core/tableTypes'
import type { TableToolbarProps } from './toolbarContract'

export interface BaseTableProps<Item> extends BaseTableOptions<Item> {
  /** Of a list that follows its search, sorting and page itself. */
  state?: ReturnType<typeof useBaseTable>
  /** Where the toolbar differs from the usual one. */
  toolbar?: TableToolbarProps
  /** Names the table for those who hear it. */
  tableLabel?: string
  selectionUnit?: string
  /** Rows among which selected people are looked up; of a server-paged list those kept across pages. */
  selectionRows?: Item[] | null
  /** Whom a message about a row reaches. Given, and with the right to send, the list offers "문자 보내기". */
  notificationRecipient?: ((row: Item) => MessageTarget | MessageTarget[]) | null
  notificationCenterCode?: string
  /** Names the people of the list (a lesson, say): a change empties the selection. */
  notificationScope?: string
  notificationDisabled?: boolean
  defaultSortLabel?: string
  menuActions?: TableMenuAction[]
  activeFilters?: TableFilterChip[]
  /** Offers list or cards, and names the stored choice. */
  viewPreferenceKey?: string
  defaultView?: 'list' | 'gallery'
  mobileTitleKey?: string
  /** Cards show what the actions' cell draws, without a menu. */
  mobileActionsInline?: boolean
  emptyLabel?: string
  emptyTitle?: string
  emptyDescription?: string
  hideExcelDownload?: boolean
  openMemberModal?: ((row: Item) => void) | null
  photoModalConverter?: ((photo: any) => string | null | undefined) | null
  statusBarClass?: ((status: any) => string | undefined) | null
  nameLabelFallback?: string
  editAction?: ((row: Item) => void) | null
  deleteAction?: ((row: Item) => void) | null
  /** Listened to as the event `row-click`: a press on a row, though not on one of its controls. */
  onRowClick?: ((row: Item) => void) | null
  /** In place of the two above, where more can be done or not always. */
  rowActions?: ((row: Item) => RowAction[]) | null
  /** Cells by their slots' names, of an owner that hands on what its own owner draws. */
  cells?: Slots
}
