/*
 * Defines the columns of the lesson tables, whose keys mostly name fields of a lesson row, either
 * stored ones or texts made for display.
 */
import type { TableColumn } from '@/core/tableTypes'

/** Columns for cards, search and export. */
export const cardColumns: TableColumn[] = [
  { accessorKey: 'title', header: '수업명', cellType: 'title', sortable: true, sortOnly: true },
  { accessorKey: 'start_day', header: '시작일', sortable: true, sortOnly: true },
  { accessorKey: 'display_instructor_detail', header: '담당자', sortable: true, sortOnly: true },
  { accessorKey: 'info', header: '수업정보', hideInCard: true },
  { accessorKey: 'actions', cellType: 'actions', hideHeaderInCard: true, fullSpan: true },
  { accessorKey: 'tags', header: '태그', cellType: 'tags', hideInCard: true },
]
/**
 * The period column uses `start_day` as its key rather than `display_period`, whose text begins
 * with "~" when a lesson has no start day.
 */
export const listColumns: TableColumn[] = [
  { accessorKey: 'title', header: '수업명', sortable: true, cellType: 'name' },
  { accessorKey: 'display_instructor_detail', header: '담당자', sortable: true },
  { accessorKey: 'display_day_detail', header: '일정' },
  { accessorKey: 'start_day', header: '기간', sortable: true, sortHeader: '시작일' },
  { accessorKey: 'actions', header: '업무', cellType: 'plain' },
]
/**
 * Separate from `listColumns`, so a table has it only where it is added.
 */
export const managementColumn: TableColumn = {
  accessorKey: 'management',
  header: '관리',
  cellType: 'actions',
}
