/*
 * Holds sample lesson sign-ups and the history of one lesson. Both start as fixed lists, and the
 * tables add ids and times from each row's position, so inserting a row in the middle shifts the
 * ids after it. The list of attended sign-ups is filtered from the same source, which keeps the
 * weekly schedules in step with the registrations.
 */
import type { LessonApplicationLog, LessonRegistration } from '../../src/api/lessonApplications'
import { table } from '../core/store'

export interface RegistrationRow extends Pick<
  LessonRegistration,
  'status' | 'source' | 'applicant_name' | 'created_at' | 'cancel_reason'
> {
  id: number
  lesson_id: number
  member_id: number
  /** The chosen start, "HH:mm". */
  time?: string
  /** Marks a paid sign-up of the sample data. It shows the member's first payment if there is none for this lesson. */
  has_payment?: boolean
}
/**
 * The two omitted fields depend on the position in the list and are added when the table is built.
 */
type SignUp = Omit<RegistrationRow, 'id' | 'created_at'>
/** Tells whether a sign-up takes up a place. It still does while its cancellation is being decided. */
export const holdsPlace = ({ status }: Pick<RegistrationRow, 'status'>) =>
  status === 'confirmed' || status === 'cancel_requested'

/**
 * Assumes a sign-up made by the guardian; "more" comes last so that it can replace the source and
 * the applicant.
 */
const signUp = (lesson_id: number, member_id: number, status: SignUp['status'], more = {}): SignUp => ({
  lesson_id,
  member_id,
  status,
  source: 'member',
  applicant_name: '김보호',
  ...more,
})
const byStaff = { source: 'staff', applicant_name: '이직원' }
/**
 * For members who were already in the lesson, so there is no applicant to name.
 */
const taken = { source: 'existing', applicant_name: '' }

/** Sample sign-ups, oldest first: every status from every source, in lessons of every state. */
const SIGN_UPS = [
  signUp(7, 15, 'confirmed', taken),
  signUp(7, 21, 'confirmed', { has_payment: true }),
  signUp(7, 33, 'cancelled', { cancel_reason: '저녁 시간이 맞지 않아 취소했습니다.' }),
  signUp(9, 5, 'confirmed', taken),
  signUp(9, 22, 'confirmed', { has_payment: true }),
  signUp(9, 23, 'confirmed', byStaff),
  signUp(9, 24, 'cancel_requested', { has_payment: true }),
  signUp(9, 26, 'waitlisted'),
  signUp(9, 27, 'waitlisted', byStaff),
  signUp(9, 28, 'cancelled', { cancel_reason: '선수반은 승급 심사를 마친 뒤 신청할 수 있습니다.' }),
  signUp(9, 12, 'pending', { applicant_name: '정회원' }),
  signUp(9, 29, 'pending', { has_payment: true }),
  signUp(9, 31, 'pending'),
  signUp(10, 12, 'confirmed', { applicant_name: '정회원', has_payment: true }),
  signUp(10, 32, 'pending'),
  signUp(10, 34, 'cancel_requested', { has_payment: true }),
  signUp(11, 36, 'cancelled', { cancel_reason: '수업이 취소되었습니다.', has_payment: true }),
  signUp(14, 37, 'confirmed', { time: '10:00' }),
  signUp(14, 38, 'confirmed', { time: '10:00', has_payment: true }),
  signUp(14, 39, 'confirmed', { ...byStaff, time: '10:00' }),
  signUp(14, 41, 'waitlisted', { time: '10:00' }),
  signUp(14, 42, 'pending', { time: '11:30' }),
]
/** Sign-ups whose lessons appear in the members' weekly schedules. The other lessons are over. */
export const attendedSignUps = SIGN_UPS.filter((row) => [7, 9, 14].includes(row.lesson_id) && holdsPlace(row))

/**
 * The 22 rows are dated one per day, from 22 days ago to yesterday. The remainder of 9 keeps the
 * hour a single digit after the "0", from 00:15 to 08:15.
 */
export const registrations = table<RegistrationRow>('lesson registrations', (make) =>
  SIGN_UPS.map((row, at) => ({
    ...row,
    id: at + 1,
    created_at: `${make.day(at - SIGN_UPS.length)}T0${at % 9}:15:00Z`,
  })),
)

/**
 * Entries without a member concern the lesson as a whole, such as a change of its state or
 * schedule.
 */
export interface LogRow extends LessonApplicationLog {
  id: number
  lesson_id: number
  /** The member who signed up. */
  member_id?: number
}
const log = (action: string, detail: LogRow['detail'], more: Partial<LogRow> = {}) => ({
  action,
  detail,
  actor_name: '이직원',
  ...more,
})
/**
 * All of these belong to lesson 9 and must lead to the statuses in SIGN_UPS. Member 24, for
 * example, goes from waitlisted to confirmed to cancel_requested, which is where that sign-up
 * stands.
 */
const HISTORY = [
  log('created', { status: 'draft' }),
  log('state_changed', { before: 'draft', after: 'published' }),
  log('roster_linked', { status: 'confirmed' }, { member_id: 5, actor_name: '' }),
  log('registered', { status: 'pending' }, { member_id: 22, actor_name: '김보호' }),
  log('registered', { status: 'confirmed', by_staff: true }, { member_id: 23 }),
  log('approve', { before: 'pending', after: 'confirmed' }, { member_id: 22 }),
  log('payment_recorded', { amount: 150_000 }, { member_id: 22 }),
  log('promote', { before: 'waitlisted', after: 'confirmed' }, { member_id: 24 }),
  log('schedule_changed', {
    before: { lesson_days: '월,수,금', time_slots: ['18:30'], slot_end_times: { '18:30': '19:30' } },
    after: { lesson_days: '월,화,수,목,금,토', time_slots: ['18:30'], slot_end_times: {} },
    reason: '대회 전 집중 훈련',
  }),
  log('cancel', { before: 'confirmed', after: 'cancel_requested' }, { member_id: 24, actor_name: '김보호' }),
  log(
    'reject',
    { before: 'pending', after: 'cancelled', reason: '선수반은 승급 심사를 마친 뒤 신청할 수 있습니다.' },
    { member_id: 28 },
  ),
  log('state_changed', { before: 'published', after: 'closed' }),
]
/**
 * The twelve entries run from 20 to 9 days ago, one per day. The minutes start at 10, so they have
 * two digits without padding.
 */
export const registrationLogs = table<LogRow>('lesson registration logs', (make) =>
  HISTORY.map((entry, at) => ({
    ...entry,
    id: at + 1,
    lesson_id: 9,
    created_at: `${make.day(at - HISTORY.length - 8)}T05:${10 + at}:00Z`,
  })),
)
