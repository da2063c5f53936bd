/*
 * Checks how assignments with missing, contradictory or unreadable server fields become a state,
 * display texts and an order.
 */
import { expect, it } from 'vitest'
import type { MemberAssignment } from '@/api/assignments'
import { assignmentSubmissionState, assignmentTexts, lessonSummary } from './myAssignments'

const homework = (fields: object) => ({ id: 1, title: '품새', ...fields }) as MemberAssignment

// A known status wins in either letter case, even over `submitted: true`. An unknown one such as
// "pending" falls back to the traces of a submission. "constructor" exists on every object, so it
// shows that only the table's own keys count.
it.each([
  [{ status: 'late' }, 'late'],
  [{ status: 'SUBMITTED' }, 'submitted'],
  [{ status: 'missing', submitted: true }, 'missing'],
  [{ status: 'pending', submitted_at: '2026-03-04T01:00:00Z' }, 'submitted'],
  [{ status: 'pending' }, 'missing'],
  [{ submitted_file_name: '품새.mp4' }, 'submitted'],
  [{ status: 'constructor' }, 'missing'],
  [{}, 'missing'],
])('reads %j as %s', (fields, state) => {
  expect(assignmentSubmissionState(homework(fields))).toBe(state)
})

// Times are shown for Seoul, so 01:00 UTC becomes 10:00. A label counts only with a date, and an
// unreadable date gives "-" and is never past due. An empty `comment` is still an answer; only
// null or a missing one moves on to the next field.
it.each([
  [{}, { due: '마감 기한 없음', submitted: '', isPastDue: false }],
  [{ due_date_label: '내일' }, { due: '마감 기한 없음' }],
  [{ due_date: '2020-03-04T01:00:00Z' }, { due: '마감 2020.03.04 10:00', isPastDue: true }],
  [
    { due_date: '2020-03-04', due_date_label: '수요일까지' },
    { due: '마감 수요일까지', isPastDue: true },
  ],
  [
    { due_date: '곧', submitted_at: '방금' },
    { due: '마감 -', submitted: '제출 -', isPastDue: false },
  ],
  [{ comment: '', text: '다른 글' }, { comment: '' }],
  [{ comment: null, submitted_comment: '<p>첫 줄</p><p>둘째 줄</p>' }, { comment: '첫 줄\n둘째 줄' }],
])('formats %j as %j', (fields, texts) => {
  expect(assignmentTexts(homework(fields))).toMatchObject(texts)
})

// Future deadlines ascend (4, 3), then comes the undated 2. Overdue ones run backwards, so
// December (6) precedes August (5). The submitted 1 is last whatever its date.
it('sorts missing assignments first: the next deadline on top, long overdue ones last', () => {
  const assignments = [
    homework({ id: 5, due_date: '2020-08-21' }),
    homework({ id: 6, due_date: '2020-12-04' }),
    homework({ id: 1, submitted: true, due_date: '2026-07-01' }),
    homework({ id: 2 }),
    homework({ id: 3, due_date: '2099-12-20' }),
    homework({ id: 4, due_date: '2099-12-10' }),
  ]
  const shown = lessonSummary({ id: 1, title: '초등부', assignments }).assignments
  expect(shown.map(({ id }) => id)).toEqual([4, 3, 2, 6, 5, 1])
})

it('counts missing assignments, also for a lesson without a list', () => {
  const lesson = { id: 1, title: '초등부', instructor_names: ['박강사', '', null, '이직원'] }
  expect(
    lessonSummary({ ...lesson, assignments: [homework({}), homework({ submitted: true })] }),
  ).toMatchObject({
    missing: 1,
    instructors: '박강사, 이직원',
  })
  expect(lessonSummary({ ...lesson, assignments: null as never })).toMatchObject({
    assignments: [],
    missing: 0,
  })
})
