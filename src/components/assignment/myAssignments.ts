import type { LessonAssignments, MemberAssignment } from '@/api/assignments'
import { dottedTime, momentOf, seoulDate } from '@/utils/dates'
import { fieldText } from '@/utils/plainText'

export const SUBMISSION_STATES = {
  submitted: { label: '제출 완료', color: 'success', action: '수정 제출' },
  late: { label: '지각 제출', color: 'warning', action: '수정 제출' },
  missing: { label: '미제출', color: 'neutral', action: '제출' },
} as const
type SubmissionState = keyof typeof SUBMISSION_STATES

/** What a submission leaves behind, also where the server names no state. */
export const hasSubmission = (assignment: MemberAssignment) =>
  !!(
    assignment.submitted ||
    assignment.submitted_file_url ||
    assignment.submitted_file_name ||
    assignment.submitted_file_id ||
    assignment.submitted_at
  )

export function assignmentSubmissionState(assignment: MemberAssignment): SubmissionState {
  const status = String(assignment.status ?? '').toLowerCase()
  if (Object.hasOwn(SUBMISSION_STATES, status)) return status as SubmissionState
  return hasSubmission(assignment) ? 'submitted' : 'missing'
}

/** What was written, as it was sent. */
export const submittedComment = (assignment: MemberAssignment) =>
  assignment.comment ?? assignment.submission_comment ?? assignment.submitted_comment ?? assignment.text ?? ''

/** What the dialog that hands in is told of an assignment and of what was handed in before. */
export const submissionProps = (assignment: MemberAssignment) => ({
  assignmentId: assignment.id,
  assignmentTitle: assignment.title,
  submissionId: assignment.submission_id ?? undefined,
  existingFileName: assignment.submitted_file_name ?? '',
  existingFileUrl: assignment.submitted_file_url ?? '',
  existingFileId: assignment.submitted_file_id ?? undefined,
})

export function assignmentTexts(assignment: MemberAssignment) {
  const { due_date, due_date_label, submitted_at, description } = assignment
  const due = due_date ? due_date_label || dottedTime(due_date) || '-' : '기한 없음'
  return {
    due: `마감 ${due}`,
    submitted: submitted_at ? `제출 ${dottedTime(submitted_at) || '-'}` : '',
    description: fieldText(description ?? '').trim(),
    comment: fieldText(submittedComment(assignment)).trim(),
    isPastDue: momentOf(due_date) < Date.now(),
  }
}

const UNDATED = 1e15
/**
 * By which homework is sorted that is still to be handed in: the next deadline first, then what has none, and last what was
 * missed on earlier days. Old misses must not hide what was set this week.
 */
export function urgencyOf({ due_date }: Pick<MemberAssignment, 'due_date'>, now = new Date()) {
  const due = momentOf(due_date)
  if (Number.isNaN(due)) return UNDATED
  return seoulDate(new Date(due)) < seoulDate(now) ? 2 * UNDATED - due : due
}

export function lessonSummary({ assignments, instructor_names }: LessonAssignments) {
  const own = Array.isArray(assignments) ? assignments : []
  const [missing, done] = [true, false].map((isMissing) =>
    own.filter((one) => (assignmentSubmissionState(one) === 'missing') === isMissing),
  ) as [MemberAssignment[], MemberAssignment[]]
  return {
    /** What is missing comes first. */
    assignments: [...missing.toSorted((a, b) => urgencyOf(a) - urgencyOf(b)), ...done],
    missing: missing.length,
    instructors: (instructor_names ?? []).filter(Boolean).join(', '),
  }
}
