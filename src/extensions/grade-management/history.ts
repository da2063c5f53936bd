import { listFilters } from '@/composables/table/useListFilters'
import type { TableColumn } from '@/core/tableTypes'
import { toLabelOptions } from '@/utils/labelIn'
import { formatGradeScore } from './grades'
import { GRADE_EXAM_KIND_LABELS, type GradeCatalogueSubject, type GradeHistoryRow } from './records'

/** A history row with the title and date that the list shows as its heading. */
export type HistoryListRow = GradeHistoryRow & { title: string; date: string }
export const toHistoryRow = (row: GradeHistoryRow): HistoryListRow => ({
  ...row,
  title: row.result.title,
  date: row.result.date,
})

export const scoreLines = ({ result }: GradeHistoryRow) =>
  result.subjects.map((subject) => `${subject.name} ${formatGradeScore(subject, result.answers[subject.id])}`)

/** Describes each subject's change since the previous exam. */
export const changeLines = ({ result, comparison }: GradeHistoryRow) =>
  comparison.map(({ subject_id, delta, previous_title }) => {
    const name = result.subjects.find(({ id }) => id === subject_id)?.name ?? ''
    return `${name}: ${changeText(delta, previous_title)}`
  })
function changeText(delta: number | null, previous: string) {
  if (delta == null) return previous ? '기준 변경 또는 비교할 점수 없음' : '비교할 이전 기록 없음'
  return `${delta > 0 ? '+' : ''}${Number(delta.toFixed(2))}점`
}

export const HISTORY_COLUMNS: TableColumn<HistoryListRow>[] = [
  { accessorKey: 'title', header: '시험', cellType: 'title' },
  { accessorKey: 'date', header: '시험일' },
  { accessorKey: 'scores', header: '성적', exportValue: (row) => scoreLines(row).join(' · ') },
  { accessorKey: 'change', header: '이전 기록 비교', exportValue: (row) => changeLines(row).join(' · ') },
]

/** Filters for one member's grades. Without `subjects` there is no filter by subject. */
export const historyFilters = (subjects?: () => GradeCatalogueSubject[]) =>
  listFilters({
    kind: {
      label: '시험 유형',
      choices: [{ value: '', label: '전체 유형' }, ...toLabelOptions(GRADE_EXAM_KIND_LABELS)],
    },
    date_from: { label: '시작일' },
    date_to: { label: '종료일' },
    subject: {
      label: '과목',
      visible: !!subjects,
      choices: () => [
        { value: '', label: '전체 과목' },
        ...(subjects?.() ?? []).map(({ id, name }) => ({ value: id, label: name })),
      ],
    },
  })
export const HISTORY_SORTING = {
  sortKeys: ['title', 'date'],
  defaultSort: 'date|desc',
  defaultSortLabel: '최근 시험일순',
}
