import type { Sample } from '../core/sample'
import type { Subsystem } from '../core/server'
import { table } from '../core/store'

const attended = (make: Sample) =>
  make
    .list(60, (day) => ({
      day: make.day(-day),
      status: make.pick(['', '출석', '출석', '출석', '지각', '조퇴', '결석']),
    }))
    .filter(({ status }) => status)
    .map(({ day, status }) => ({
      date: day,
      status,
      time: status === '결석' ? null : '17:02',
      leave_time: status === '조퇴' ? '17:30' : null,
      reason: status === '결석' ? '가족 여행' : '',
    }))
const attendance = table('member attendance', (make) =>
  make.list(40, (id) => ({
    id,
    lessons: [
      { id: 1, title: '유아부' },
      { id: 2, title: '초등부' },
    ]
      .slice(0, id % 3)
      .map((lesson) => ({ ...lesson, attendance: attended(make) })),
  })),
)

const submissions = table('assignment submissions', (make) => [
  { id: 1, assignment: 1, submitted_at: `${make.day(-3)}T09:30:00Z`, status: 'submitted' },
  { id: 2, assignment: 2, submitted_at: `${make.day(-1)}T22:10:00Z`, status: 'late' },
])
const ASSIGNMENTS = [
  {
    id: 1,
    title: '품새 영상 올리기',
    description: '<p>태극 1장을 <strong>처음부터 끝까지</strong> 찍어 주세요.</p>',
  },
  { id: 2, title: '기본 동작 연습 기록', description: '' },
  { id: 3, title: '승급 심사 신청서', description: '<p>보호자 서명을 받아 오세요.</p>' },
]
const SUBMITTED = {
  submitted: true,
  submitted_file_name: '태극 1장.mp4',
  submitted_file_url: 'https://drive.google.com/file/d/sample/view',
  comment: '<p>세 번 연습한 뒤 찍었습니다. 옆차기가 아직 어렵습니다.</p>',
}

/** What the other areas keep of one member. */
const routes: Subsystem = (on) => {
  on(
    'GET /lesson/attendance/member/{id}/',
    (call) => call.rows(attendance).rows.find(({ id }) => String(id) === call.id)?.lessons ?? [],
  )
  on('GET /lesson/enrolled/with-assignments/{id}/', (call) => {
    const sent = call.rows(submissions).rows
    const assignments = ASSIGNMENTS.map((assignment, index) => {
      const submission = sent.find((row) => row.assignment === assignment.id)
      return {
        ...assignment,
        due_date: `${call.world.today}T0${index}:00:00Z`,
        status: 'missing',
        submitted: false,
        ...(submission && {
          ...SUBMITTED,
          submission_id: submission.id,
          submitted_at: submission.submitted_at,
          status: submission.status,
        }),
      }
    })
    return [{ id: 2, title: '초등부', assignments }]
  })
  on('DELETE /lesson/assignment/submission/{id}/', (call) => call.rows(submissions).remove(call.id))
}
export default routes
