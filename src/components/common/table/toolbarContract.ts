import type { Slots } from 'vue'
import type { TableColumn, TableFilterChip, TableMenuAction, TableSortOption } from '@/core/tableTypes'

export interface TableToolbarProps {
  /** The parent's slots. The filter button needs `filter-dropdown` among them. */
  slots?: Partial<Slots>
  menuActions?: TableMenuAction[]
  searchQuery?: string
  searchLabel?: string
  searchPlaceholder?: string
  activeFilters?: TableFilterChip[]
  selectedCount?: number
  selectionUnit?: string
  sortableColumns?: TableColumn[]
  sortOption?: TableSortOption
  initialSortOption?: TableSortOption
  defaultSortLabel?: string
  exportBusy?: boolean
  selectable?: boolean
  allSelected?: boolean
  /** How many rows can be selected at once, on all pages. */
  selectableCount?: number
  selectingListed?: boolean
  showMobileDetailToggle?: boolean
  mobileDetailsVisible?: boolean
  showDropdownMenu?: boolean
  showFilterMenu?: boolean
  /** -1 shows all rows. */
  localRowsPerPage?: number | null
  showColumnSettingButton?: boolean
  hideExcelDownload?: boolean
  showSearch?: boolean
  showSortButton?: boolean
  allowAllRows?: boolean
}
export type TableToolbarEvents = {
  'update:searchQuery': [text: string]
  search: []
  'clear-search': []
  'toggle-filter-menu': []
  'close-filter-menu': []
  'reset-filters': []
  'toggle-sort-menu': []
  'close-sort-menu': []
  'toggle-dropdown-menu': []
  'toggle-all': []
  'clear-selection': []
  'select-listed': []
  'toggle-mobile-details': []
  'update:localRowsPerPage': [size: number]
  'open-column-modal': []
  'click-column-setting-from-more': []
  'click-excel-from-more': []
}
