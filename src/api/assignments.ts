import { ClientError } from '@/utils/clientError'
import { request } from './request'

type Id = string | number
type Text = string | null

/** An assignment as it concerns one member. Its texts may be formatted, and have had several names. */
export interface MemberAssignment {
  id: Id
  title: string
  /** A day or a moment. */
  due_date?: Text
  /** In words of the server, shown in place of the date. */
  due_date_label?: Text
  status?: 'pending' | 'missing' | 'submitted' | 'late' | ''
  submitted?: boolean
  submission_id?: Id | null
  submitted_at?: Text
  submitted_file_name?: Text
  submitted_file_url?: Text
  submitted_file_id?: Text
  comment?: Text
  submission_comment?: Text
  submitted_comment?: Text
  text?: Text
  description?: Text
  body?: Text
  detail?: Text
  /** Either of the two texts. */
  content?: Text
}
export interface LessonAssignments {
  id: Id
  title: string
  /** When the lesson takes place, in words. */
  time_label?: Text
  instructor_names?: Text[]
  assignments: MemberAssignment[]
}
export interface AssignmentTarget {
  id: Id
  name?: Text
  member_id?: Id | null
}
/** What is handed in: to an assignment for a member, or anew in place of an earlier submission. */
export interface SubmissionTarget {
  centerCode: string
  lessonId?: Id
  assignmentId?: Id
  submissionId?: Id
  memberId: string
}

const COMPLETION_TIMEOUT = 60_000
const submissions = '/lesson/assignment/submission/'
const submission = (id: Id) => `${submissions}${encodeURIComponent(id)}/`
const assignment = ({ lessonId = 0, assignmentId = '' }: SubmissionTarget) =>
  `/lesson/${encodeURIComponent(lessonId)}/assignment/${encodeURIComponent(assignmentId)}/`

/** The assignments of all lessons that a member attends. */
export async function listMemberAssignments(center: string, memberId: string, signal?: AbortSignal) {
  const path = `/lesson/enrolled/with-assignments/${encodeURIComponent(memberId)}/`
  const lessons = await request.get<LessonAssignments[]>(center, path, { signal })
  if (!Array.isArray(lessons)) throw new Error('No list of lessons')
  return lessons
}

export async function listAssignmentTargets(center: string, assignmentId: Id, signal?: AbortSignal) {
  const path = `/tools/assignments/${encodeURIComponent(assignmentId)}/`
  const { members } = await request.get<{ members: AssignmentTarget[] }>(center, path, { signal })
  if (!Array.isArray(members)) throw new Error('No list of members')
  return members
}

export const deleteSubmission = (center: string, id: Id) => request.delete(center, submission(id))

export function submitText(target: SubmissionTarget, comment: Text) {
  const { centerCode, submissionId, memberId } = target
  return submissionId
    ? request.post(centerCode, `${submission(submissionId)}submit/`, { comment })
    : request.post(centerCode, `${assignment(target)}submit/`, { comment, member_id: memberId })
}

/** The submission that a file can be uploaded for. */
export async function prepareSubmission(target: SubmissionTarget, signal: AbortSignal): Promise<Id> {
  const { centerCode, assignmentId, submissionId, memberId } = target
  if (submissionId) return submissionId
  if (!assignmentId) throw new ClientError('lessonId / assignmentId 정보가 필요합니다.')
  const prepared = await request.post<{ submission_id?: Id; id?: Id }>(
    centerCode,
    `${assignment(target)}submission/prepare/`,
    memberId ? { member_id: memberId } : {},
    { signal },
  )
  const id = prepared.submission_id ?? prepared.id
  if (!id) throw new ClientError('submission_id를 생성할 수 없습니다.')
  return id
}

/** Hands in an uploaded file. Asked again for the same upload, the server does nothing twice. */
export const completeUpload = (center: string, uploadId: string, comment: Text, signal: AbortSignal) =>
  request.post(
    center,
    `${submissions}direct-upload/${encodeURIComponent(uploadId)}/complete/`,
    { comment },
    { signal, timeout: COMPLETION_TIMEOUT },
  )
