/*
 * Turns candidates into table columns and short status texts. `columnsOf` picks the columns for a
 * stage and passes the text functions on as `exportValue`, so they take a row and return plain
 * text. Nothing here changes an entry.
 */
import type { TableColumn } from '@/core/tableTypes'
import {
  rankExamAttendanceLabels,
  rankExamProgressLabels,
  rankExamResultLabels,
  type RankExam,
  type RankExamEntry,
} from './records'
import { joined } from '@/utils/joined'
import { isAdjusted, type RankExamStage } from './stages'

/**
 * `name` is a separate field, so a row can show another name than the snapshot, while `entry`
 * keeps the record itself.
 */
export type CandidateRow = RankExamEntry & { name: string; entry: RankExamEntry }

/**
 * An empty old grade shows as `미지정`, as in `미지정 → 1급`. Without a new grade, the arrow goes too.
 */
export const gradeText = ({ grade }: Pick<RankExamEntry, 'grade'>) =>
  [grade.from_name || '미지정', grade.to_name].filter(Boolean).join(' → ')

/** Returns a candidate's points, if any, and a note if staff have changed the result, which then may not fit the points. */
export function resultDetail(entry: RankExamEntry) {
  const { rubric, submitted_at, attendance, calculation } = entry
  // Absent candidates and unsubmitted scores show no points. A submitted score without a
  // calculated value shows `—`.
  const isScored = rubric.mode === 'score' && submitted_at && attendance === 'present'
  return joined(
    isScored ? `환산 ${calculation.normalized ?? '—'}점` : '',
    isAdjusted(entry) ? '판정 조정' : '',
  )
}

/**
 * The order matters: an entry that isn't final says so, whatever its publication dates are.
 */
export function publicationOf({ finalized_at, published_at, needs_publish }: RankExamEntry) {
  if (!finalized_at) return '확정 전'
  if (!published_at) return '미공개'
  return needs_publish ? '재공개 필요' : '공개 완료'
}
/**
 * A submission date outranks the stored progress, so a submitted entry on `hold` still reads `채점
 * 완료`.
 */
export const progressOf = ({ submitted_at, progress }: RankExamEntry) =>
  submitted_at ? '채점 완료' : rankExamProgressLabels[progress]

/** Returns the table columns for each stage. */
export function columnsOf(stage: RankExamStage, kind: RankExam['kind'], member: string) {
  const name: TableColumn<CandidateRow> = {
    accessorKey: 'name',
    header: member,
    cellType: 'name',
    sortable: true,
    exportValue: (row) => row.name,
  }
  const grade = { accessorKey: 'grade', header: '급수', exportValue: gradeText }
  const ofStage: Record<RankExamStage, TableColumn<CandidateRow>[]> = {
    prepare: [
      {
        accessorKey: 'rubric',
        header: '평가표·담당',
        exportValue: ({ rubric, evaluator_name }) => joined(rubric.name, evaluator_name),
      },
    ],
    score: [
      {
        accessorKey: 'attendance',
        header: '출석',
        sortable: true,
        exportValue: ({ attendance }) => rankExamAttendanceLabels[attendance],
      },
      {
        accessorKey: 'progress',
        header: '채점',
        sortable: true,
        cellType: 'status',
        // Sorts by the text shown, not the stored code, so that submitted entries stay together.
        sortFunction: (a, b) => progressOf(a).localeCompare(progressOf(b), 'ko'),
        exportValue: progressOf,
      },
    ],
    results: [
      {
        accessorKey: 'result',
        header: '결과',
        sortable: true,
        cellType: 'status',
        exportValue: (row) => joined(rankExamResultLabels[row.result], resultDetail(row)),
      },
      { accessorKey: 'published', header: '공개', exportValue: publicationOf },
    ],
  }
  // Without `as const`, the cell type would widen to `string` and no longer fit the column type.
  const actions = { accessorKey: 'actions', header: '작업', cellType: 'actions' as const }
  // The grade column appears for promotions only.
  return [name, ...(kind === 'promotion' ? [grade] : []), ...ofStage[stage], actions]
}

/** Identifies a member for `useDistinctNames`. */
export const toPerson = ({ member_id: id, member_snapshot: { name, member_id: number } }: RankExamEntry) => ({
  id,
  name,
  number,
})
