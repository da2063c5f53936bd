import { expect, test } from 'vitest'
import type {
  LessonApplicationLog,
  LessonApplicationView,
  LessonRegistration,
} from '@/api/lessonApplications'
import { applicationLogDescription, applicationLogTitle } from './applicationLogs'
import {
  admissionNotes,
  canCancelRegistration,
  registrationRowActions,
  submitLabel,
} from './registrationRules'

const view = (values: object) =>
  ({ state: 'published', can_manage: true, ...values }) as LessonApplicationView
const signUp = (values: object) => ({ source: 'member', ...values }) as LessonRegistration
const LATER = new Date(Date.now() + 60_000).toISOString()
const BEFORE = new Date(Date.now() - 60_000).toISOString()

test.each([
  [{ status: 'pending' }, {}, '승인 반려 신청 취소'],
  [{ status: 'pending' }, { state: 'completed' }, ''],
  [{ status: 'waitlisted', source: 'existing' }, {}, '수강 확정 신청 취소'],
  [{ status: 'cancel_requested', payment_detail_id: 4 }, { state: 'cancelled' }, '취소 처리 수납 확인'],
  [{ status: 'cancelled', payment_detail_id: 4 }, {}, '수납 확인'],
])('managers of %o in %o find: %s', (row, lesson, labels) => {
  const actions = registrationRowActions(view(lesson), signUp(row))
  expect(actions.map(({ label }) => label).join(' ')).toBe(labels)
})

test.each([
  [{ status: 'confirmed' }, { cancel_until: LATER }, true],
  [{ status: 'confirmed' }, { cancel_until: BEFORE }, false],
  [{ status: 'confirmed' }, {}, true],
  [{ status: 'confirmed', source: 'existing' }, {}, false],
  [{ status: 'cancel_requested' }, {}, false],
])('a member’s sign-up %o in %o can be taken back: %s', (row, lesson, can) => {
  expect(canCancelRegistration(view({ ...lesson, can_manage: false }), signUp(row))).toBe(can)
})

const waiting = (member_name: string, created_at: string, time_label = '10:00') =>
  signUp({ status: 'waitlisted', member_name, created_at, time_label })
test.each([
  ['nobody before', {}, waiting('가', BEFORE), ''],
  ['a full lesson', { remaining_places: 0 }, waiting('가', BEFORE), '정원이 이미 찼습니다.'],
  [
    'a full hour',
    { capacity_mode: 'time_slot', timeslots: [{ time: '10:00:00', remaining_places: 0 }] },
    waiting('가', BEFORE),
    '정원이 이미 찼습니다.',
  ],
  [
    'an hour that is no more, in a full lesson',
    { capacity_mode: 'time_slot', timeslots: [{ time: '11:30:00', remaining_places: 0 }] },
    waiting('가', BEFORE),
    '신청한 시간은 이제 없습니다(10:00). 정원이 이미 찼습니다.',
  ],
  ['an earlier one', {}, waiting('나', LATER), '먼저 신청해 기다리는 사람이 있습니다: 가.'],
  ['an earlier one for another hour', {}, waiting('나', LATER, '11:30'), ''],
  [
    'an earlier one, whose hour was moved',
    { timeslots: [{ time: '10:30:00' }] },
    waiting('나', LATER, '10:30'),
    '먼저 신청해 기다리는 사람이 있습니다: 가.',
  ],
])('whoever gives a place with %s reads so', (_what, lesson, row, text) => {
  expect(admissionNotes(view(lesson), [waiting('가', BEFORE), row], row).join(' ')).toBe(text)
})

const OPEN = { registration_enabled: true, registration_open: true }
test.each([
  [{ ...OPEN, capacity_mode: 'lesson' }, undefined, '신청하기'],
  [{ ...OPEN, remaining_places: 0, allow_waitlist: true }, undefined, '대기 신청하기'],
  [{ ...OPEN, capacity_mode: 'time_slot', remaining_places: 0 }, undefined, '신청하기'],
  [{ ...OPEN, capacity_mode: 'time_slot' }, { time: '10:00', remaining_places: 0 }, '정원 마감'],
  [{ opens_at: LATER, remaining_places: 0 }, undefined, '접수 예정'],
])('with %o and the time %o the button reads %s', (lesson, slot, label) => {
  expect(submitLabel(view(lesson), slot)).toBe(label)
})

test.each<[string, LessonApplicationLog['detail'], string, string]>([
  [
    'registered',
    { by_staff: true, member_name: '한가람', status: 'confirmed' },
    '직원 신청자 추가',
    '한가람 · 수강 확정',
  ],
  ['cancel', { before: 'confirmed', after: 'cancel_requested' }, '신청 취소 요청', '수강 확정 → 취소 요청'],
  ['state_changed', { before: 'draft', after: 'later' }, '수업 상태 변경', '임시 저장 → later'],
  ['created', { status: 'draft' }, '수업 등록', '임시 저장'],
  ['payment_recorded', { fee: 0 }, '수납 등록', '무료'],
  ['payment_recorded', { amount: 150_000, fee: 0 }, '수납 등록', '150,000원'],
  ['reject', { member_name: '한가람', reason: '정원 초과' }, '신청 반려', '한가람\n정원 초과'],
  [
    'schedule_changed',
    {
      member_name: '한가람',
      before: { lesson_days: '월,수', time_slots: ['09:00'], slot_end_times: { '09:00': '10:30' } },
      after: { dates: ['2025-03-05', '2025-03-07'] },
    },
    '수업 일정 변경',
    '월·수 · 09:00 ~ 10:30 → 3월 5일 (수), 3월 7일 (금)',
  ],
  ['schedule_changed', undefined, '수업 일정 변경', '일정 미지정 → 일정 미지정'],
  ['something new', undefined, '수업 변경', '—'],
])('the history tells %s with %o', (action, detail, title, description) => {
  const log = { action, detail, created_at: '' }
  expect([applicationLogTitle(log), applicationLogDescription(log)]).toEqual([title, description])
})
