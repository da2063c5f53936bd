import { describe, expect, it } from 'vitest'
import type { Lesson } from '@/api/lessons'
import {
  blankLesson,
  lessonBody,
  lessonFieldErrors,
  lessonProblem,
  lessonValues,
  newUnlimitedTimes,
  scheduleOfDates,
  withoutHiddenFields,
  type LessonForm,
} from './lessonForm'

const form = (values: Partial<LessonForm> = {}): LessonForm => ({ ...blankLesson(), days: ['월'], ...values })
const time = (start: string, end = '', capacity: string | number = '') => ({ start, end, capacity })
const send = (values: Partial<LessonForm>, hasReservations = false) =>
  lessonBody(form(values), { center: 'A1', hasReservations, publishes: false })

it('takes weekdays and period of a dated lesson from its dates', () => {
  const dates = ['2026-03-06', '2026-03-02', '2026-03-06', '']
  expect(scheduleOfDates(dates)).toEqual({
    days: ['월', '금'],
    start_day: '2026-03-02',
    end_day: '2026-03-06',
  })
  expect(send({ schedule_mode: 'dates', dates, days: ['수'] })).toMatchObject({
    dates: ['2026-03-02', '2026-03-06'],
    lesson_days: '월,금',
    end_day: '2026-03-06',
  })
})

it('clears the period when a lesson changes from dates to weekdays', () => {
  const dates = ['2026-03-02', '2026-03-06']
  const period = { start_day: dates[0], end_day: dates[1] }
  const stored = lessonValues({ id: 3, title: '초급', schedule_mode: 'dates', dates, ...period })
  expect(send(stored)).toMatchObject(period)
  expect(send({ ...stored, schedule_mode: 'weekly', days: ['월'] })).toMatchObject({
    start_day: null,
    end_day: null,
  })
})

it.each<[string, Partial<LessonForm>, boolean, string | undefined]>([
  [
    'a date left empty',
    { schedule_mode: 'dates', dates: ['2026-03-02', ''] },
    false,
    '진행 날짜를 입력해 주세요.',
  ],
  ['no weekday', { days: [] }, false, '수업 요일 또는 진행 날짜를 선택해 주세요.'],
  ['no weekday, but reservations', { days: [] }, true, undefined],
  [
    'no weekday for a sign-up',
    { days: [], registration_enabled: true },
    true,
    '수업 요일 또는 진행 날짜를 선택해 주세요.',
  ],
  ['midnight twice', { times: [time('24:00'), time('23:59')] }, false, '중복된 수업 시간이 있습니다.'],
  [
    'no target lesson',
    { registration_enabled: true, audience: 'lessons' },
    false,
    '신청 대상 수업을 선택해 주세요.',
  ],
  [
    'a sign-up that closes as it opens',
    { registration_enabled: true, opens_at: '2026-03-01T09:00', closes_at: '2026-03-01T09:00' },
    false,
    '신청 마감은 시작 이후로 설정해 주세요.',
  ],
  [
    'the same hours of a sign-up that is switched off',
    { opens_at: '2026-03-01T09:00', closes_at: '2026-03-01T09:00' },
    false,
    undefined,
  ],
  [
    'an end without a start',
    { times: [time('', '10:00')] },
    false,
    '종료 시간은 시작 시간 이후로 입력해 주세요.',
  ],
  [
    'an end at the start',
    { times: [time('10:00', '10:00')] },
    false,
    '종료 시간은 시작 시간 이후로 입력해 주세요.',
  ],
  ['nothing', { times: [time('10:00', '10:50'), time('')] }, false, undefined],
])('finds %s', (_name, values, hasReservations, text) =>
  expect(lessonProblem(form(values), hasReservations)?.text).toBe(text),
)

it('validates only the capacities on screen', () => {
  const signUp = { registration_enabled: true, capacity_mode: 'time_slot' } as const
  const errors = (...times: LessonForm['times']) =>
    lessonFieldErrors(form({ title: '초급', ...signUp, times }))
  expect(errors(time('15:00', '', '0'))).toHaveProperty('capacity')
  expect(errors(time('15:00', '', '8'), time('', '', '0'))).toEqual({})
  expect(send({ capacity: '0' }).capacity).toBeNull()
})

it.each<[string, Partial<Lesson>, Partial<LessonForm>, object]>([
  ['one word is typed', {}, { memo: '새 안내' }, { title: '초급', memo: '새 안내', schedule_mode: 'weekly' }],
  [
    'the hours are typed',
    { lesson_days: '월' },
    { times: [time('15:00')] },
    { lesson_days: '월', time_slots: ['15:00'], slot_end_times: { '15:00': null }, end_time: null },
  ],
  ['all are taken out', { instructors: [{ id: 1 }] }, { instructors: [] }, { instructor_ids: [] }],
])(
  'sends only the known and edited fields of a partly visible lesson when %s',
  (_case, told, typed, sent) => {
    const record = { id: 3, title: '초급', ...told }
    const now = { ...lessonValues(record), ...typed }
    const body = withoutHiddenFields(
      lessonBody(now, { center: 'A1', hasReservations: false, publishes: false }),
      record,
      now,
    )
    expect(body).toEqual({ title: '초급', schedule_mode: 'weekly', center_code: 'A1', ...sent })
  },
)

it.each([
  [[time('18:00')], ['18:00']],
  [[time('18:00', '', 4)], []],
  [[time('15:00')], []],
])('finds new times without a capacity when others have one: %j', (times, found) => {
  const signUp = { registration_enabled: true, capacity_mode: 'time_slot' } as const
  expect(
    newUnlimitedTimes(form({ ...signUp, times }), form({ ...signUp, times: [time('15:00', '', 3)] })),
  ).toEqual(found)
})

describe('the body', () => {
  it.each<[Partial<LessonForm>, boolean, string[]]>([
    [{}, false, ['00:00', '23:59']],
    [{}, true, []],
    [{ registration_enabled: true }, false, []],
    [{ times: [time('15:00'), time(''), time('24:00')] }, false, ['15:00', '23:59']],
  ])('contains the start times of %j', (values, hasReservations, times) =>
    expect(send(values, hasReservations).time_slots).toEqual(times),
  )

  it('contains capacities by start time, with midnight as 23:59', () => {
    const times = [time('15:00', '15:50', 8), time('24:00', '', '3')]
    expect(send({ capacity_mode: 'time_slot', times })).toMatchObject({
      slot_capacities: { '15:00': 8, '23:59': 3 },
      slot_end_times: { '15:00': '15:50', '24:00': null },
    })
    expect(send({ capacity_mode: 'time_slot' })).toMatchObject({
      capacity_mode: 'lesson',
      slot_capacities: {},
    })
  })

  it('contains a stored lesson, with weekdays in order and times in Korean time', () => {
    const stored = {
      id: 3,
      title: '초급',
      lesson_days: '수,월',
      time_slots: ['15:00', '16:00'],
      slot_end_times: { '15:00': '15:50:00' },
      end_time: '17:00:00',
      opens_at: '2026-03-01T00:00:00Z',
      audience: 'lessons' as const,
      target_lesson_ids: [1, 2],
    }
    const values = lessonValues(stored)
    expect(values).toMatchObject({
      opens_at: '2026-03-01T09:00',
      times: [{ end: '15:50' }, { end: '17:00' }],
    })
    expect(send(values)).toMatchObject({
      lesson_days: '월,수',
      time_slots: stored.time_slots,
      slot_end_times: { '15:00': '15:50', '16:00': '17:00' },
      opens_at: '2026-03-01T00:00:00.000Z',
      target_lesson_ids: [1, 2],
    })
  })
})
