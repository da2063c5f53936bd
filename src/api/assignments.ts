import type { PagedListPage } from '@/core/tableTypes'
import { ClientError } from '@/utils/clientError'
import type { CardNumber } from './cardNumber'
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
  member_id?: CardNumber | null
}
/** What lists tell of an assignment. */
export interface AssignmentSummary {
  id: number
  title: string
  /** A moment; without one it has no last day. */
  due_date: Text
  lesson_title: string
  /** In words of the server. */
  status: string
  /** In time. */
  submitted: number
  late: number
  /** Whose task it is. */
  total: number
}
export interface Assignment extends Omit<AssignmentSummary, 'submitted' | 'late'> {
  description?: Text
  lesson_id: number | null
  lesson_ids: number[]
  updated_at: string
  /** Whether files can be handed in. */
  drive_linked: boolean
  submissions: AssignmentSubmission[]
  members: AssignmentTarget[]
}
/** How far one member is. */
export interface AssignmentSubmission {
  /** Empty until something was prepared or handed in. */
  id?: Id | null
  /** The member's key, not the number that people read. */
  member_id: Id
  member_name: string
  status?: 'pending' | 'submitted' | 'late'
  comment?: Text
  file_name?: Text
  file_url?: Text
  file_id?: Text
  submitted_at?: Text
}
/** With the identity of the attempt. Lessons and members are settled once it exists: an update sends none. */
interface AssignmentChanges {
  title: string
  description: string
  due_date: Text
  lesson_ids: number[]
  member_ids: Id[]
  updated_at?: string
  request_id: string
}
/** What is handed in: to an assignment for a member, or anew in place of an earlier submission. */
export interface SubmissionTarget {
  centerCode: string
  lessonId?: Id
  assignmentId?: Id
  submissionId?: Id
  memberId: string
}

const ROOT = '/tools/assignments/'
const COMPLETION_TIMEOUT = 60_000
const submissions = '/lesson/assignment/submission/'
const submission = (id: Id) => `${submissions}${encodeURIComponent(id)}/`
const assignment = ({ lessonId = 0, assignmentId = '' }: SubmissionTarget) =>
  `/lesson/${encodeURIComponent(lessonId)}/assignment/${encodeURIComponent(assignmentId)}/`

const record = (id: Id) => `${ROOT}${encodeURIComponent(id)}/`

/** The page of a list without an id, else the one assignment. */
function get(
  center: string,
  id?: '',
  params?: object,
  signal?: AbortSignal,
): Promise<PagedListPage<AssignmentSummary>>
function get(center: string, id: Id, params?: object, signal?: AbortSignal): Promise<Assignment>
function get(center: string, id: Id = '', params: object = {}, signal?: AbortSignal) {
  return request.get(center, id === '' ? ROOT : record(id), { params, signal })
}

/** A new one is made for each lesson: `ids` names them all. A changed one is answered as it is now. */
function save(center: string, body: AssignmentChanges): Promise<{ id: number; ids: number[] }>
function save(center: string, body: AssignmentChanges, id: Id): Promise<Assignment>
function save(center: string, body: AssignmentChanges, id?: Id) {
  return id ? request.patch(center, record(id), body) : request.post(center, ROOT, body)
}

export const assignmentsApi = {
  get,
  save,
  remove: (center: string, id: Id) => request.delete(center, record(id)),
}

/** Who can be given an assignment of these lessons. */
export const listAssignmentCandidates = (center: string, params: object, signal?: AbortSignal) =>
  request.get<PagedListPage<{ id: number; name: string }>>(center, '/tools/assignment-members/', {
    params,
    signal,
  })

/** The assignments of all lessons that a member attends. */
export async function listMemberAssignments(center: string, memberId: string, signal?: AbortSignal) {
  const path = `/lesson/enrolled/with-assignments/${encodeURIComponent(memberId)}/`
  const lessons = await request.get<LessonAssignments[]>(center, path, { signal })
  if (!Array.isArray(lessons)) throw new Error('No list of lessons')
  return lessons
}

export async function listAssignmentTargets(center: string, assignmentId: Id, signal?: AbortSignal) {
  const { members } = await assignmentsApi.get(center, assignmentId, {}, signal)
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
