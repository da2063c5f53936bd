import type { MemberAssignment } from '../../src/api/assignments'
import type { Call, Subsystem } from '../core/server'
import { table } from '../core/store'
import { lessons } from './lessons'
import { members } from './members'

interface Assignment {
  id: number
  lesson: number
  title: string
  description?: string
  due_date: string | null
}
/** With and without a description and a last day. */
const assignments = table<Assignment>('assignments', (make) => [
  {
    id: 1,
    lesson: 2,
    title: '품새 영상 올리기',
    description:
      '<p>태극 1장을 <strong>처음부터 끝까지</strong> 찍어 주세요.</p><p>얼굴이 보이게 찍어 주세요.</p>',
    due_date: `${make.day(3)}T09:00:00Z`,
  },
  { id: 2, lesson: 2, title: '기본 동작 연습 기록', due_date: `${make.day(-4)}T09:00:00Z` },
  { id: 3, lesson: 2, title: '겨루기 규칙 읽고 느낀 점 쓰기', due_date: `${make.day(-1)}T09:00:00Z` },
  { id: 4, lesson: 3, title: '승급 심사 신청서', description: '보호자 서명을 받아 오세요.', due_date: null },
])

interface Submission {
  id: number
  assignment: number
  member: number
  comment?: string | null
  file_name?: string
  file_url?: string
  /** Missing: prepared for a file that has not come yet. */
  submitted_at?: string
}
const FILE_ADDRESS = 'https://drive.google.com/file/d/sample/view'
/** Everybody has handed in the first on time and the second late. */
export const submissions = table<Submission>('assignment submissions', (make) =>
  make.rows(members).rows.flatMap(({ id }) => [
    {
      id: id * 2 - 1,
      assignment: 1,
      member: id,
      comment: '<p>세 번 연습한 뒤 찍었습니다. 옆차기가 아직 어렵습니다.</p>',
      file_name: '태극 1장.mp4',
      submitted_at: `${make.day(-2)}T09:30:00Z`,
    },
    {
      id: id * 2,
      assignment: 2,
      member: id,
      comment: '월: 앞차기 30번\n수: 돌려차기 20번',
      submitted_at: `${make.day(-1)}T22:10:00Z`,
    },
  ]),
)
export const uploads = table<{ id: number; submission: number; name: string }>('assignment uploads')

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
      .map(({ id, title }) => ({
        id,
        title,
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
