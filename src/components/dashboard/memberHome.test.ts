import { expect, it } from 'vitest'
import {
  assignmentDueLabel,
  attendanceOn,
  attendanceStatusLabel,
  eventTimeLabel,
  isPendingAssignment,
  pendingAssignments,
} from './memberHome'

const TODAY = '2026-03-04'
/** 08:30 in Korea, but still the previous day in UTC. */
const NOW = new Date('2026-03-03T23:30:00Z')

it.each([
  [
    'a list',
    [
      { date: '2026-03-03', status: '결석' },
      { date: TODAY, status: '출석', time: `${TODAY}T15:02:00` },
    ],
    '출석 15:02',
  ],
  [
    'a page',
    { results: [{ attendance_date: TODAY, attendance_status: 'LATE ', attendance_time: '9:05' }] },
    '지각 9:05',
  ],
  ['one record', { status: 'left_early', checked_at: '2026-03-03T23:10:00Z' }, '조퇴 08:10'],
  ['texts by date', { '2026-03-03': 'absent', [TODAY]: 'late' }, '지각 '],
  ['records by date', { [TODAY]: { status: 'present', time: '15:00' } }, '출석 15:00'],
  ['a corrected absence', [{ date: TODAY, status: '결석', time: `${TODAY}T17:32:00` }], '결석 '],
  ['a day that is no date', [{ day: `${TODAY} (수)`, status: null }], '확인 '],
  ['yesterday by the clock in Korea', [{ created_at: '2026-03-03T14:59:00Z', status: '출석' }], undefined],
  ['nothing', null, undefined],
  ['a text', '출석', undefined],
])("finds today's attendance in %s", (_form, attendance, line) => {
  const [item] = attendanceOn(TODAY, [{ id: 3, title: '', attendance: attendance as never }])
  expect(item && `${item.status} ${item.time}`).toBe(line)
  if (item) expect([item.key, item.lesson]).toEqual(['3-2026-03-04', '수업'])
})

it('shows an unknown status unchanged', () => {
  const answered = ['absence', 'tardy', ' 미선택 ', undefined]
  expect(answered.map(attendanceStatusLabel)).toEqual(['결석', 'tardy', '기록 없음', '확인'])
})

it.each([
  [{ status: 'PENDING', submitted_at: '2026-03-01' }, true],
  [{ status: 'late' }, false],
  [{ status: 'submitted' }, false],
  [{ submitted: true }, false],
  [{ submitted_at: '2026-03-01' }, false],
  [{}, true],
])('%j still has to be submitted: %s', (assignment, isPending) => {
  expect(isPendingAssignment(assignment as never)).toBe(isPending)
})

it.each([
  [undefined, '마감일 없음'],
  ['곧', '-'],
  [TODAY, '오늘 마감'],
  ['2026-03-03T15:00:00Z', '오늘 마감'],
  ['2026-03-05T14:59:00Z', '내일 마감'],
  ['2026-03-03T14:59:00Z', '마감 지남'],
  ['2026-03-06', '3월 6일 마감'],
])('describes the deadline %s as "%s"', (due_date, label) => {
  expect(assignmentDueLabel({ due_date }, NOW)).toBe(label)
})

it('sorts by next deadline, then those without a date by title, and overdue ones last', () => {
  const assignments = [
    { id: 6, title: '작년', due_date: '2025-12-01' },
    { id: 1, title: '하나' },
    { id: 2, title: '가나', due_date: '언젠가' },
    { id: 3, title: '나중', due_date: '2026-03-09' },
    { id: 4, title: '오늘', due_date: TODAY },
    { id: 5, title: '끝', submitted: true },
  ]
  const pending = pendingAssignments([{ id: 1, title: '초등부', assignments }], NOW)
  expect(pending.map(({ title }) => title)).toEqual(['오늘', '나중', '가나', '하나', '작년'])
  expect(pending[0]).toMatchObject({ isOverdue: true, isDueToday: true })
  expect(pending[2]).toMatchObject({ isOverdue: false, isDueToday: false })
})

it.each([
  [{ start: TODAY, end: TODAY, all_day: true }, '종일'],
  [{ start: `${TODAY}T10:00`, end: `${TODAY}T11:30` }, '10:00–11:30'],
  [{ start: `${TODAY}T10:00`, end: `${TODAY}T10:00` }, '10:00'],
  [{ start: '2026-03-03T09:00:00Z', end: '2026-03-05T00:00:00Z' }, '18:00'],
  [{ start: '' }, '-'],
])('formats the time of %j as %s', (event, label) => {
  expect(eventTimeLabel(event)).toBe(label)
})
