import { assignmentsApi, listMemberAssignments, type SubmissionTarget } from '@/api/assignments'
import { dottedTime } from '@/utils/dates'
import { bareText } from '@/utils/isSavedAs'
import { fieldText } from '@/utils/plainText'
import { submittedComment } from './myAssignments'

export interface HandedIn {
  text: string
  file: string
  /** Formatted for display. */
  time?: string
}

/**
 * Loads a member's current submission, which may come from another device; `null` if there is none. Families
 * and employees load it from different addresses.
 */
export async function readHandedIn(
  { centerCode, assignmentId = '', submissionId, memberId }: SubmissionTarget,
  isStaffView: boolean,
  signal: AbortSignal,
): Promise<HandedIn | null> {
  const isSame = (one: unknown, other: unknown) => String(one ?? '') === String(other)
  if (isStaffView) {
    const { submissions = [] } = await assignmentsApi.get(centerCode, assignmentId, {}, signal)
    const found = submissions.find((one) =>
      submissionId ? isSame(one.id, submissionId) : isSame(one.member_id, memberId),
    )
    return contentOf(found?.comment, found?.file_name, found?.submitted_at)
  }
  const lessons = await listMemberAssignments(centerCode, memberId, signal)
  const found = lessons.flatMap(({ assignments }) => assignments).find(({ id }) => isSame(id, assignmentId))
  return found ? contentOf(submittedComment(found), found.submitted_file_name, found.submitted_at) : null
}

function contentOf(comment?: string | null, file?: string | null, submittedAt?: string | null) {
  const text = fieldText(comment ?? '').trim()
  return text || file ? { text, file: file ?? '', time: dottedTime(submittedAt) } : null
}

/** Whether the user has already seen or sent this text and file. Otherwise a question is asked before they are replaced. */
export const isKnown = ({ text, file }: HandedIn, known: HandedIn[]) =>
  known.some((one) => bareText(one.text) === bareText(text)) && known.some((one) => one.file === file)
