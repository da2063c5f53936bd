import type { Assignment, AssignmentSubmission, MemberAssignment } from '../../src/api/assignments'
import { withoutRemovedTimes } from '../../src/api/lessonWeek'
import type { Lesson } from '../../src/api/lessons'
import { dottedDate } from '../../src/utils/dates'
import { check, fail } from '../core/errors'
import type { Call, Subsystem } from '../core/server'
import { Table } from '../core/store'
import {
  type AssignmentRow,
  assignments,
  FILE_ADDRESS,
  type Submission,
  submissions,
  uploads,
} from '../tables/assignments'
import { settingsOf } from '../tables/centerSettings'
import { inLesson, listCandidates } from '../tables/extensions'
import { lessons, shownLesson } from '../tables/lessons'
import { type MemberRecord, members } from '../tables/members'

const FIELDS = { title: { required: true, max: 200 } }

const isTarget =
  ({ lesson, member_ids }: AssignmentRow) =>
  (member: MemberRecord) =>
    member_ids ? member_ids.includes(member.id) : inLesson(member, lesson)
const isLate = ({ due_date }: AssignmentRow, { submitted_at }: Submission) =>
  Boolean(submitted_at && due_date && submitted_at > due_date)

/** Returns an assignment as its members see it. */
function shown(assignment: AssignmentRow, submission?: Submission): MemberAssignment {
  const { id, title, description, due_date } = assignment
  const { submitted_at, comment, file_name, file_url } = submission ?? {}
  return {
    id,
    title,
    description,
    due_date,
    status: submitted_at ? (isLate(assignment, submission!) ? 'late' : 'submitted') : 'missing',
    submitted: Boolean(submitted_at),
    submission_id: submission?.id,
    submitted_at,
    comment,
    submitted_file_name: file_name,
    submitted_file_url: file_url,
  }
}

/** Returns an assignment as employees see it. */
function record(call: Call, row: AssignmentRow): Assignment {
  const { id, title, description, due_date, updated_at, lesson } = row
  const targets = call.rows(members).rows.filter(isTarget(row))
  const sent = call.rows(submissions).rows.filter(({ assignment }) => assignment === id)
  return {
    id,
    title,
    description,
    due_date,
    updated_at,
    lesson_id: lesson,
    lesson_ids: lesson ? [lesson] : [],
    lesson_title: call.rows(lessons).rows.find((one) => one.id === lesson)?.title ?? '',
    status: due_date && due_date < call.world.now.toISOString() ? '마감' : '진행 중',
    total: targets.length,
    drive_linked: settingsOf(call.world, call.center).is_drive_linked,
    members: targets.map(({ id: key, name, member_id }) => ({ id: key, name, member_id })),
    submissions: targets.map((member): AssignmentSubmission => {
      const submission = sent.find((one) => one.member === member.id)
      const { submitted_at, comment, file_name, file_url } = submission ?? {}
      return {
        id: submission?.id ?? '',
        member_id: member.id,
        member_name: member.name,
        status: submitted_at ? (isLate(row, submission!) ? 'late' : 'submitted') : 'pending',
        comment,
        file_name,
        file_url,
        submitted_at,
      }
    }),
  }
}

function list(call: Call) {
  const lesson = call.query.get('lesson_context')
  const found = call.rows(assignments).rows.filter((row) => !lesson || String(row.lesson) === lesson)
  const summary = (row: AssignmentRow) => {
    const { id, title, due_date, lesson_title, status, total, submissions: all } = record(call, row)
    const count = (state: string) => all.filter((one) => one.status === state).length
    const [submitted, late] = [count('submitted'), count('late')]
    const progress = (submitted + late) / (total || 1)
    return { id, title, due_date, lesson_title, status, submitted, late, total, progress }
  }
  return new Table(found.reverse()).page(call.query, { search: ['title'], view: summary })
}

/** Creates an assignment for each lesson, for those selected members who attend it. */
function create(call: Call) {
  const { lesson_ids, member_ids, title, description, due_date } = call.body
  check(call.body, FIELDS, true)
  const chosen = (member_ids as unknown[]).map(Number)
  const people = call.rows(members)
  const made = (lesson_ids.length ? lesson_ids : [null]).map((lesson: number | null) =>
    call.rows(assignments).add({
      lesson,
      title,
      description,
      due_date,
      member_ids: chosen.filter((id) => !lesson || inLesson(people.get(id), lesson)),
      updated_at: call.world.now.toISOString(),
    }),
  )
  const ids = made.map(({ id }: AssignmentRow) => id)
  return { id: ids[0], ids }
}

function update(call: Call) {
  const row = call.rows(assignments).get(call.id)
  const { updated_at, title, description, due_date } = call.body
  if (updated_at !== row.updated_at) fail(409, '다른 곳에서 과제가 변경되었습니다.')
  check(call.body, FIELDS, false)
  const later = Math.max(call.world.now.getTime(), Date.parse(row.updated_at) + 1)
  Object.assign(row, { title, description, due_date, updated_at: new Date(later).toISOString() })
  return record(call, row)
}

/** Returns a member's submission to an assignment, created if missing. */
function submissionOf(call: Call, member: unknown) {
  const rows = call.rows(submissions)
  const ids = { assignment: Number(call.param('assignment')), member: Number(member) }
  const known = rows.rows.find((row) => row.assignment === ids.assignment && row.member === ids.member)
  return known ?? rows.add(ids)
}
const handIn = ({ world }: Call, submission: Submission, content: Partial<Submission>) => {
  Object.assign(submission, content, { submitted_at: world.now.toISOString() })
}

/** Returns the member's own days and hours in a lesson, and its last day: "월·수 17:00 (~2026.02.28)". */
function hoursIn({ lesson_schedules }: MemberRecord, { id, end_day, ...lesson }: Lesson) {
  const own = withoutRemovedTimes(
    lesson_schedules.find(({ lesson_id }) => Number(lesson_id) === id)!,
    lesson,
  )
  const times = new Set(own.attendance_days.map((day) => own.time_slot_map[day]).filter(Boolean))
  const parts = [own.attendance_days.join('·'), [...times].join(', '), end_day && `(~${dottedDate(end_day)})`]
  return parts.filter(Boolean).join(' ')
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
      .map(({ id, title, instructors, ...lesson }) => ({
        id,
        title,
        time_label: hoursIn(member, { id, title, ...lesson }),
        instructor_names: instructors.map(({ name }) => name),
        assignments: call
          .rows(assignments)
          .rows.filter((row) => row.lesson === id && isTarget(row)(member))
          .map((row) =>
            shown(
              row,
              sent.find(({ assignment }) => assignment === row.id),
            ),
          ),
      }))
  })
  on('GET /tools/assignments/', list)
  on('POST /tools/assignments/', create)
  on('GET /tools/assignments/{id}/', (call) => record(call, call.rows(assignments).get(call.id)))
  on('PATCH /tools/assignments/{id}/', update)
  on('DELETE /tools/assignments/{id}/', (call) => {
    call.rows(assignments).remove(call.id)
    // Delete the submissions as well: the next assignment may get the same id.
    const sent = call.rows(submissions)
    const orphans = sent.rows.filter(({ assignment }) => String(assignment) === call.id)
    for (const { id } of orphans) sent.remove(id)
  })
  on('GET /tools/assignment-members/', listCandidates)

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
