/*
 * Prepares submissions for the list and checks whether a selection still holds after the data was
 * read again. `submissionRow` swaps the raw status for one of the shared objects in `STATES`, and
 * `isMissing` recognises that very object, so it works only on rows made here.
 */
import type { AssignmentSubmission } from '@/api/assignments'
import { writtenTime } from '@/utils/dates'
import { safeLink } from '@/utils/links'
import { fieldText } from '@/utils/plainText'

const STATES = {
  pending: { label: '미제출', color: 'neutral' },
  submitted: { label: '제출 완료', color: 'success' },
  late: { label: '지각 제출', color: 'warning' },
} as const

export const dueText = (due?: string | null) => writtenTime(due) || '기한 없음'

/** Adds the displayed texts, so that the list's search finds "미제출". */
export const submissionRow = (submission: AssignmentSubmission) => ({
  ...submission,
  status: STATES[submission.status ?? 'pending'] ?? STATES.pending,
  comment: fieldText(submission.comment ?? ''),
  file_url: safeLink(submission.file_url),
  submission,
})
export type SubmissionRow = ReturnType<typeof submissionRow>
/**
 * Compares by identity. A null, absent or unknown status has become `STATES.pending` and thus
 * counts as missing; a copy of that object would not.
 */
export const isMissing = ({ status }: SubmissionRow) => status === STATES.pending

/** Returns the selected members whose submission status is the same in `before` and `now`. */
export function stillTicked(
  ticked: (string | number)[],
  before: AssignmentSubmission[],
  now: AssignmentSubmission[],
) {
  const states = (rows: AssignmentSubmission[]) =>
    new Map(rows.map(({ member_id, submitted_at }) => [String(member_id), Boolean(submitted_at)]))
  const [were, are] = [states(before), states(now)]
  // A member found in only one of the lists is dropped, as `undefined` equals neither `true` nor
  // `false`. One found in neither stays.
  return ticked.filter((key) => were.get(String(key)) === are.get(String(key)))
}
