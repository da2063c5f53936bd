import { CONSULTATION_STATUSES, consultationContent } from '@/api/consultations'
import type { TableColumn } from '@/core/tableTypes'
import type { ConsultationListRow } from './consultationRow'
import { plainLines } from '@/utils/plainText'

const sortable = { sortable: true } as const

/** Lists show the beginning of the text; exports contain all of it. */
export const contentColumn: TableColumn<ConsultationListRow> = {
  accessorKey: 'content_preview',
  header: '내용',
  fullSpan: true,
  exportValue: (row) => plainLines(consultationContent(row)),
  ...sortable,
}

export const consultationColumns: TableColumn<ConsultationListRow>[] = [
  { accessorKey: 'photo_url', header: '사진', cellType: 'photo' },
  { accessorKey: 'name', header: '이름', cellType: 'name', identityPhotoKey: 'photo_url', ...sortable },
  { accessorKey: 'source', header: '접수 경로' },
  contentColumn,
  { accessorKey: 'status_display', header: '상태', cellType: 'status', ...sortable },
  {
    accessorKey: 'scheduled_at',
    header: '상담일',
    class: 'whitespace-nowrap',
    ...sortable,
  },
  { accessorKey: 'tags_detail', header: '태그', cellType: 'tags' },
  { accessorKey: 'actions', header: '관리', cellType: 'actions' },
]

const { reserved, done, cancelled } = CONSULTATION_STATUSES
const MARKERS: Record<string, string> = {
  [reserved]: 'bg-(--app-mark-warning)',
  [done]: 'bg-(--app-mark-success)',
  [cancelled]: 'bg-error',
}
export const consultationStatusMarker = (status: string) => MARKERS[status] ?? 'bg-(--app-mark-neutral)'
