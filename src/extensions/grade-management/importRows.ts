import { labelIn } from '@/utils/labelIn'
import { GRADE_SCORE_STATUS_LABELS, type GradeImportPreview, type GradeScore } from './records'

export type GradeImportVerdict = GradeImportPreview['rows'][number]

/** Returns the member's number and the subject; empty while either is unknown. */
export const subjectOfMember = ({ source, subject_name }: GradeImportVerdict) =>
  source.member_number && subject_name ? `${source.member_number} ${subject_name}` : ''

/** Describes a row of the import: its member and subject, and the change or the error. */
export function describeImportRow(row: GradeImportVerdict) {
  const known = row.member_name || row.source.member_number
  const member = row.otherName ? `${known} (파일에는 ${row.otherName})` : known
  const subject = row.subject_name || row.source.subject_name || '과목 확인'
  const change = `${scoreText(row.before)} → ${scoreText(row.after)}`
  return {
    label: [`${row.row}행`, member, subject].filter(Boolean).join(' · '),
    detail: row.valid ? [change, row.action].filter(Boolean).join(' · ') : (row.error ?? ''),
  }
}

function scoreText(given?: GradeScore | null) {
  if (given?.status !== 'scored')
    return labelIn(GRADE_SCORE_STATUS_LABELS, given?.status) ?? GRADE_SCORE_STATUS_LABELS.missing
  const score = given.score === null || given.score === '' ? '' : `${given.score}점`
  return [score, given.grade].filter(Boolean).join(' · ') || '추가 성적'
}
