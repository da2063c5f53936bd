import type { PagedListPage } from '@/core/tableTypes'
import { ClientError } from '@/utils/clientError'
import type { CardNumber } from './cardNumber'
import { request } from './request'

type Id = string | number
type Text = string | null

/** An assignment of one member. Its texts may be formatted, and responses use several names for them. */
export interface MemberAssignment {
  id: Id
  title: string
  /** A date, with or without a time. */
  due_date?: Text
  /** Text from the server that is shown instead of the date. */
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
  /** Another name for the description. */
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
/** Fields of an assignment in lists. */
export interface AssignmentSummary {
  id: number
  title: string
  /** Date and time. `null`: no deadline. */
  due_date: Text
  lesson_title: string
  /** Text from the server. */
  status: string
  /** Number of submissions in time. */
  submitted: number
  late: number
  /** Number of members who have the assignment. */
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
/** The submission of one member. */
export interface AssignmentSubmission {
  /** Empty until the member hands in something or begins to upload a file. */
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
/** `request_id` is the same for a repeated request. Lessons and members can't be changed later: an update sends empty lists. */
interface AssignmentChanges {
  title: string
  description: string
  due_date: Text
  lesson_ids: number[]
  member_ids: Id[]
  updated_at?: string
  request_id: string
}
/** Assignment for which a member hands in work, or the earlier submission that is replaced. */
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

/** Returns one page of the list, or a single assignment if `id` is given. */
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

/** Creates an assignment for each lesson and returns their `ids`. With `id`, changes that assignment and returns it. */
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

/** Returns the members who can be given an assignment of these lessons. */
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

/** Returns the id of the submission to upload a file for. Creates the submission if necessary. */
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

/** Hands in an uploaded file. Repeating the request for the same upload is safe. */
export const completeUpload = (center: string, uploadId: string, comment: Text, signal: AbortSignal) =>
  request.post(
    center,
    `${submissions}direct-upload/${encodeURIComponent(uploadId)}/complete/`,
    { comment },
    { signal, timeout: COMPLETION_TIMEOUT },
  )
