import { registrationStatusLabels } from '@/api/lessonApplicationHelpers'
import type { LessonApplicationView, LessonRegistration } from '@/api/lessonApplications'
import type { TableColumn } from '@/core/tableTypes'

/** A sign-up with its texts for display, sorting and search. */
export interface RegistrationRow extends LessonRegistration {
  name: string
  source_label: string
}
const SOURCES: Record<string, string> = { member: '회원 신청', staff: '직원 등록', existing: '기존 수강' }

/** `memberText` replaces the word for members with the one that the centre uses. */
export const registrationRow =
  (memberText: (text: string) => string) =>
  (row: LessonRegistration): RegistrationRow => ({
    ...row,
    name: row.member_name,
    time_label: row.time_label || '—',
    applicant_name: row.applicant_name || '—',
    source_label: memberText(SOURCES[row.source] ?? '—'),
  })

export const registrationColumns = (
  { timeslots, can_manage }: LessonApplicationView,
  memberTitle: string,
): TableColumn<RegistrationRow>[] => [
  { accessorKey: 'name', header: memberTitle, cellType: 'name', sortable: true },
  {
    accessorKey: 'status',
    header: '신청 상태',
    cellType: 'status',
    sortable: true,
    exportValue: ({ status }) => registrationStatusLabels[status] ?? status,
  },
  ...(timeslots?.length ? [{ accessorKey: 'time_label', header: '수업 시간' }] : []),
  { accessorKey: 'applicant_name', header: '신청자' },
  { accessorKey: 'source_label', header: '등록 경로' },
  { accessorKey: 'created_at', header: '신청일', sortable: true },
  ...(can_manage ? [{ accessorKey: 'actions', header: '관리', cellType: 'actions' as const }] : []),
]
