import type { Sample } from '../core/sample'
import type { Subsystem } from '../core/server'
import { table, type Row } from '../core/store'

interface Payment extends Row {
  member: number
  payment_type: 'period' | 'count' | 'one_time'
  lesson_id: number
  lesson_title: string
  amount: number
  actual_payment_date: string
  payment_record_id: number
  payment_record_created_at: string
  applied_start_date?: string
  next_payment_date?: string
  initial_count?: number
  remaining_count?: number
  count_validity_date?: string | null
}
const PLANS = {
  period: (make: Sample, back: number) => ({
    applied_start_date: make.day(-back),
    next_payment_date: make.day(30 - back),
  }),
  count: (make: Sample, back: number) => ({
    initial_count: 10,
    remaining_count: make.int(0, 10),
    count_validity_date: back % 2 ? make.day(60 - back) : null,
  }),
  one_time: () => ({}),
}
/** Everybody pays monthly; every third member also has a ticket and a single payment. */
const payments = table<Payment>('payments', (make) =>
  make.list(160, (id) => {
    const member = (id % 40) + 1
    const payment_type = member % 3 || id < 80 ? 'period' : id < 120 ? 'count' : 'one_time'
    const back = 12 + Math.floor(id / 40) * 30
    return {
      id,
      member,
      payment_type,
      lesson_id: payment_type === 'period' ? 2 : 3,
      lesson_title: payment_type === 'period' ? '초등부' : '품새반',
      amount: make.pick([120_000, 150_000, 35_000]),
      actual_payment_date: make.day(-back),
      payment_record_id: 1000 + id,
      payment_record_created_at: `${make.day(-back)}T06:20:00Z`,
      ...PLANS[payment_type](make, back),
    }
  }),
)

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
  on('GET /payment/details/by-member/{id}/', (call) =>
    call.rows(payments).rows.filter((payment) => String(payment.member) === call.id),
  )
  on('DELETE /payment/details/{id}/', (call) => call.rows(payments).remove(call.id))

  on('GET /transport/vehicle/', () => [
    { id: 1, name: '1호차' },
    { id: 2, name: '2호차' },
  ])
  on('GET /transport/plan/', (call) =>
    Number(call.query.get('member')) % 4 === 1
      ? [
          {
            id: 1,
            day: 'FRI',
            vehicle: 2,
            boarding_time: '16:40:00',
            get_on_place: '새솔중 정문',
            get_off_place: '한빛로 12',
          },
          { id: 2, day: '월', vehicle: 1, boarding_time: '14:20:00', get_on_place: '가온초 후문' },
          { id: 3, day: '수', off_vehicle: { id: 1, name: '1호차' }, get_off_place: '한빛로 12' },
        ]
      : [],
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
