import type { MemberAssignment } from '../../src/api/assignments'
import type { Call, Subsystem } from '../core/server'
import { type Assignment, assignments, type Submission, submissions, uploads } from '../tables/assignments'
import { lessons, shownLesson } from '../tables/lessons'
import { members } from '../tables/members'

const FILE_ADDRESS = 'https://drive.google.com/file/d/sample/view'
/** Everybody has handed in the first on time and the second late. */

function shown(assignment: Assignment, submission?: Submission): MemberAssignment {
  const { id, title, description, due_date } = assignment
  const { submitted_at, comment, file_name, file_url } = submission ?? {}
  const isLate = submitted_at && due_date && submitted_at > due_date
  return {
    id,
    title,
    description,
    due_date,
    status: submitted_at ? (isLate ? 'late' : 'submitted') : 'missing',
    submitted: Boolean(submitted_at),
    submission_id: submission?.id,
    submitted_at,
    comment,
    submitted_file_name: file_name,
    submitted_file_url: file_url,
  }
}

/** The one submission of a member to an assignment. */
function submissionOf(call: Call, member: unknown) {
  const rows = call.rows(submissions)
  const ids = { assignment: Number(call.param('assignment')), member: Number(member) }
  const known = rows.rows.find((row) => row.assignment === ids.assignment && row.member === ids.member)
  return known ?? rows.add(ids)
}
const handIn = ({ world }: Call, submission: Submission, content: Partial<Submission>) => {
  Object.assign(submission, content, { submitted_at: world.now.toISOString() })
}

const routes: Subsystem = (on) => {
  on('GET /lesson/enrolled/with-assignments/{id}/', (call) => {
    const member = call.rows(members).get(call.id)
    const attended = new Set(member.lesson_schedules.map(({ lesson_id }) => Number(lesson_id)))
    const sent = call.rows(submissions).rows.filter((row) => row.member === member.id)
    return call
      .rows(lessons)
      .rows.filter(({ id }) => attended.has(Number(id)))
      .map(shownLesson(call))
      .map(({ id, title, lesson_days, lesson_times, instructors }) => ({
        id,
        title,
        time_label: [[lesson_days ?? []].flat().join('·'), lesson_times?.join(', ')]
          .filter(Boolean)
          .join(' '),
        instructor_names: instructors.map(({ name }) => name),
        assignments: call
          .rows(assignments)
          .rows.filter(({ lesson }) => lesson === id)
          .map((row) =>
            shown(
              row,
              sent.find(({ assignment }) => assignment === row.id),
            ),
          ),
      }))
  })
  on('GET /tools/assignments/{id}/', (call) => {
    const { id, lesson, title } = call.rows(assignments).get(call.id)
    const targets = call
      .rows(members)
      .rows.filter(({ lesson_schedules }) =>
        lesson_schedules.some(({ lesson_id }) => Number(lesson_id) === lesson),
      )
    return { id, title, members: targets.map(({ id, name, member_id }) => ({ id, name, member_id })) }
  })

  on('POST /lesson/{lesson}/assignment/{assignment}/submit/', (call) => {
    const { comment, member_id } = call.body
    handIn(call, submissionOf(call, member_id), { comment })
  })
  on('POST /lesson/assignment/submission/{id}/submit/', (call) =>
    handIn(call, call.rows(submissions).get(call.id), { comment: call.body.comment }),
  )
  on('DELETE /lesson/assignment/submission/{id}/', (call) => call.rows(submissions).remove(call.id))

  on('POST /lesson/{lesson}/assignment/{assignment}/submission/prepare/', (call) => ({
    submission_id: submissionOf(call, call.body.member_id).id,
  }))
  // The client sends these files to Google Drive alone; here they count as sent from the start.
  on('POST /lesson/assignment/submission/direct-upload/', (call) => {
    const { submission_id, name } = call.body
    const { id } = call.rows(uploads).add({ submission: submission_id, name })
    return { upload_id: String(id), completed: true }
  })
  on('POST /lesson/assignment/submission/direct-upload/{id}/status/', () => ({ offset: 0, complete: false }))
  on('POST /lesson/assignment/submission/direct-upload/{id}/complete/', (call) => {
    const { submission, name } = call.rows(uploads).get(call.id)
    const content = { comment: call.body.comment, file_name: name, file_url: FILE_ADDRESS }
    handIn(call, call.rows(submissions).get(submission), content)
  })
}
export default routes
