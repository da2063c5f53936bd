/*
 * Checks the texts, error messages, day selection and order that the schedule functions produce
 * from literal events and errors. Times count in Korean time, so inputs with an offset or "Z" are
 * converted before anything is compared or shown.
 */
import { expect, it } from 'vitest'
import { eventsOn, eventTexts, inDayOrder, scheduleErrorMessage } from './schedulePresentation'

const refused = (data: unknown, status = 400) => ({ response: { status, data } })

// Columns are the event, `begin`, `period` and `meta`. 05:00Z becomes 14:00, nine hours later, and
// the unreadable end "soon" leaves only the start, so `meta` stays empty. An explicit flag beats
// the midnight rule, and `all_day` beats `allDay`.
it.each([
  [
    { start: '2026-03-04T14:00', end: '2026-03-04T15:30', location: ' ' },
    '14:00',
    '14:00 ~ 15:30',
    '14:00 ~ 15:30',
  ],
  [{ start: '2026-03-04T14:00', end: '2026-03-04T15:30', location: ' 홀 ' }, '14:00', '14:00 ~ 15:30', '홀'],
  [{ start: '2026-03-04T05:00:00Z', end: 'soon' }, '14:00', '14:00', ''],
  [{ start: '2026-03-04T00:00', end: '2026-03-05T00:00' }, '종일', '종일', ''],
  [{ start: '2026-03-04', end: '2026-03-04' }, '종일', '종일', ''],
  [
    { start: '2026-03-04T00:00', end: '2026-03-05T00:00', allDay: false },
    '00:00',
    '00:00 ~ 00:00',
    '00:00 ~ 00:00',
  ],
  [{ start: '2026-03-04', all_day: true, allDay: false }, '종일', '종일', ''],
  [{}, '-', '-', ''],
])('shows the time of %j in Korean time', (event, begin, period, meta) => {
  expect(eventTexts(event)).toMatchObject({ begin, period, meta, title: '-' })
})

// `detail` wins over the other fields, whose own order decides next.
it.each([
  [refused({ detail: '이미 지난 일정입니다.', title: ['긴 제목'] }), '이미 지난 일정입니다.'],
  [refused({ detail: ['첫째', '둘째'] }), '첫째'],
  [refused({ title: ['제목이 깁니다.', '다시'], start: '시작' }), '제목이 깁니다.'],
  [refused({ detail: '' }), '실패'],
  [refused({ detail: 'Traceback (most recent call last)' }, 500), '실패'],
  [new Error('timeout of 15000ms exceeded'), '실패'],
])('reports a failed request with the first sentence of the response (%#)', async (error, text) => {
  expect(await scheduleErrorMessage(error, '실패')).toBe(text)
})

it('counts the last of several whole days', () => {
  // The end is read as midnight at the start of 4 March, so only the flag makes that day count.
  const vacation = { id: 1, title: '방학', start: '2026-03-02', end: '2026-03-04', all_day: true }
  const days = ['2026-03-01', '2026-03-02', '2026-03-04', '2026-03-05']
  expect(days.map((day) => eventsOn(day, [vacation]).length)).toEqual([0, 1, 1, 0])
})

it('sorts all-day events before the others', () => {
  // 01:00Z is 10:00 in Korea, hence before 16:30.
  const events = [
    { id: 1, start: '2026-03-04T16:30:00+09:00' },
    { id: 2, all_day: true, start: '2026-03-04T00:00:00+09:00' },
    { id: 3, start: '2026-03-04T01:00:00Z' },
  ]
  expect(inDayOrder(events).map(({ id }) => id)).toEqual([2, 3, 1])
})
