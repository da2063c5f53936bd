import type { LessonAssignments, MemberAssignment } from '@/api/assignments'
import { dottedTime, timestampOf, seoulDate } from '@/utils/dates'
import { fieldText } from '@/utils/plainText'

export const SUBMISSION_STATES = {
  submitted: { label: '제출 완료', color: 'success', action: '수정 제출' },
  late: { label: '지각 제출', color: 'warning', action: '수정 제출' },
  missing: { label: '미제출', color: 'neutral', action: '제출' },
} as const
type SubmissionState = keyof typeof SUBMISSION_STATES

/** Whether there is a submission, even if the server sends no status. */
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

/** Returns the submitted text as the server stores it. */
export const submittedComment = (assignment: MemberAssignment) =>
  assignment.comment ?? assignment.submission_comment ?? assignment.submitted_comment ?? assignment.text ?? ''

/** Returns the props with which the submission dialog opens for an assignment. */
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
    isPastDue: timestampOf(due_date) < Date.now(),
  }
}

const UNDATED = 1e15
/**
 * Returns the sort value of a missing assignment: the next deadline first, then those without one, and last
 * those overdue since earlier days, which must not hide this week's assignments.
 */
export function urgencyOf({ due_date }: Pick<MemberAssignment, 'due_date'>, now = new Date()) {
  const due = timestampOf(due_date)
  if (Number.isNaN(due)) return UNDATED
  return seoulDate(new Date(due)) < seoulDate(now) ? 2 * UNDATED - due : due
}

export function lessonSummary({ assignments, instructor_names }: LessonAssignments) {
  const own = Array.isArray(assignments) ? assignments : []
  const [missing, done] = [true, false].map((isMissing) =>
    own.filter((one) => (assignmentSubmissionState(one) === 'missing') === isMissing),
  ) as [MemberAssignment[], MemberAssignment[]]
  return {
    /** Missing assignments come first. */
    assignments: [...missing.toSorted((a, b) => urgencyOf(a) - urgencyOf(b)), ...done],
    missing: missing.length,
    instructors: (instructor_names ?? []).filter(Boolean).join(', '),
  }
}
