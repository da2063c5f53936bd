import { expect, it, vi } from 'vitest'
import { bodyOf, eventErrors, inputOf, newEvent, repetitionText, withAllDay, withStart } from './scheduleForm'

it.each([
  ['10:53:00', undefined, '2026-03-04T11:00', '2026-03-04T12:00'],
  ['10:50:30', undefined, '2026-03-04T10:50', '2026-03-04T11:50'],
  ['23:55:00', undefined, '2026-03-05T00:00', '2026-03-05T01:00'],
  ['23:55:00', '2026-03-10', '2026-03-10T23:50', '2026-03-11T00:50'],
  ['10:53:00', '2026-02-30', '2026-03-04T11:00', '2026-03-04T12:00'],
])('at %s a new event for %s starts at %s', (time, date, start, end) => {
  vi.setSystemTime(`2026-03-04T${time}+09:00`)
  expect(newEvent(date)).toMatchObject({ start, end, all_day: false, visibility: 'internal' })
})

const [ten, eleven, noon] = ['2026-03-04T10:00', '2026-03-04T11:00', '2026-03-04T12:00'] as const
it('keeps the duration when the start changes, and converts to and from all-day events', () => {
  const timed = { all_day: false, start: ten, end: eleven }
  expect(withStart(timed, noon).end).toBe('2026-03-04T13:00')
  expect(withStart({ ...timed, end: '' }, noon).end).toBe('2026-03-04T13:00')
  expect(withStart(timed, '2026-02-25T09:00').end).toBe('2026-02-25T10:00')
  const days = withAllDay(timed, true)
  expect(days).toEqual({ all_day: true, start: '2026-03-04', end: '2026-03-04' })
  expect(withStart(days, '2026-03-06').end).toBe('2026-03-06')
  expect(withStart({ ...days, end: '2026-03-06' }, '2026-02-27').end).toBe('2026-03-01')
  expect(withAllDay(days, false)).toEqual({
    all_day: false,
    start: '2026-03-04T00:00',
    end: '2026-03-04T00:00',
  })
  expect(withAllDay({ ...timed, end: '' }, true).end).toBe('2026-03-04')
})

it('reads events with missing or older fields', () => {
  const event = { id: 1, title: '일정', start: '2026-03-04T01:00:00Z', content: '옛 메모' }
  expect(inputOf(event)).toMatchObject({ start: ten, end: '', description: '옛 메모', color: '#6B7280' })
  expect(inputOf({ ...event, description: '' }).description).toBe('')
  expect(inputOf({ ...event, allDay: true, end: '2026-03-05' })).toMatchObject({
    all_day: true,
    start: '2026-03-04',
    end: '2026-03-05',
  })
})

it('sends a rule for the chosen weekdays, and rejects one that ends before it starts', () => {
  const input = {
    ...newEvent('2026-03-04'),
    title: ' 훈련 ',
    start: ten,
    end: '',
    repeat: true,
    repeat_days: ['일', '월'],
    repeat_until: '2026-03-31',
  }
  expect(eventErrors(input)).toEqual({})
  expect(bodyOf(input)).toMatchObject({
    title: '훈련',
    end: null,
    repeat: { freq: 'weekly', interval: 1, until: '2026-03-31', byweekday: [6, 0] },
  })
  expect(repetitionText(input, input)).toBe('월, 일요일마다 10:00, 2026-03-31까지')
  expect(bodyOf({ ...input, repeat: false })).not.toHaveProperty('repeat')
  expect(
    eventErrors({ ...input, repeat_until: '2026-03-03', repeat_days: [], end: '2026-03-04T09:00' }),
  ).toEqual({
    end: '종료일은 시작일보다 같거나 이후여야 합니다.',
    repeat_days: '반복 설정을 확인해 주세요.',
    repeat_until: '반복 종료일은 시작일보다 같거나 이후여야 합니다.',
  })
})
