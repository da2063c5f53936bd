import { expect, it } from 'vitest'
import { readPlan, type DayPlan, type TransportSession } from '@/api/transport'
import {
  minuteOfDay,
  pickNextSession,
  planSessionKey,
  runGroups,
  runName,
  runWindow,
  type RunView,
} from './transportDay'

it.each([
  ['08:30:00', 510],
  ['7:5', 425],
  ['08', undefined],
  ['', undefined],
  [null, undefined],
])('%s is minute %s of the day', (time, minute) => expect(minuteOfDay(time)).toBe(minute))

it.each([
  ['08:30', 30, 15, '08:00', '08:45'],
  ['00:10', 30, 0, '23:40', '00:10'],
  ['23:50', null, 20, '23:50', '00:10'],
  ['10:00', 0, 1500, '10:00', '11:00'],
])('a run at %s counts rides from %s minutes before to %s after', (start_time, before, after, from, to) => {
  expect(runWindow({ start_time, window_before_min: before, window_after_min: after })).toEqual([from, to])
  expect(runName('off', `${start_time}:00`)).toBe(`하차 ${start_time}`)
})

const run = (
  id: number,
  kind: TransportSession['kind'],
  start_time: string,
  more = {},
): TransportSession => ({
  id,
  kind,
  start_time,
  name: `${id}회차`,
  ...more,
})
const RUNS = [
  run(1, 'boarding', '08:20'),
  run(2, 'boarding', '07:40'),
  run(3, 'off', '16:00', { window_before_min: 0, window_after_min: 0 }),
  run(4, 'both', '18:00'),
  run(5, 'boarding', '09:00', { is_active: false }),
  run(6, 'boarding', '00:10'),
]
const off = (off_session_id: number) => ({ off_time: '16:05', off_session_id })

it.each<[string, Partial<DayPlan>, Record<RunView, string>]>([
  ['a run of the morning', { session_id: 2 }, { boarding: 'session-2', off: 'unset', any: 'session-2' }],
  ['a run both ways', { session_id: 4 }, { boarding: 'session-4', off: 'session-4', any: 'session-4' }],
  [
    'another run home',
    { session_id: 2, off_session_id: 3 },
    { boarding: 'session-2', off: 'session-3', any: 'session-2' },
  ],
  [
    'a recorded run home',
    { session_id: 4, off_session_id: 3, record: off(4) },
    { boarding: 'session-4', off: 'session-4', any: 'session-4' },
  ],
  ['the first window', { boarding_time: '07:55' }, { boarding: 'session-1', off: 'unset', any: 'session-1' }],
  ['a window of its own', { boarding_time: '16:00' }, { boarding: 'unset', off: 'unset', any: 'session-3' }],
  ['a time before midnight', { boarding_time: '23:50' }, { boarding: 'unset', off: 'unset', any: 'unset' }],
  ['nothing', {}, { boarding: 'unset', off: 'unset', any: 'unset' }],
])('finds the run of a rider with %s', (_case, plan, keys) => {
  const found = (['boarding', 'off', 'any'] as const).map((view) => [
    view,
    planSessionKey({ id: 1, ...plan }, RUNS, view),
  ])
  expect(Object.fromEntries(found)).toEqual(keys)
})

it('lists all riders that it counts, and opens on the run that is due', () => {
  const plans: DayPlan[] = [
    { id: 1, session_id: 1, record: { boarding_time: '08:10' } },
    { id: 2, session_id: 2 },
    { id: 3, session_id: 5 },
    { id: 4 },
  ]
  const groups = runGroups(plans, RUNS, 'boarding', 'boarding')
  expect(groups.map(({ label, plans: riders, pending }) => [label, riders.length, pending])).toEqual([
    ['전체', 4, 3],
    ['2회차', 1, 1],
    ['1회차', 1, 0],
    ['시간 미정', 1, 1],
    ['기타 회차', 1, 1],
  ])
  expect([0, 460, 461, 501].map((now) => pickNextSession(groups, now))).toEqual([
    'session-2',
    'session-2',
    'session-1',
    'session-2',
  ])
  expect(pickNextSession(runGroups([{ id: 4 }], RUNS, 'boarding', 'boarding'), 0)).toBe('all')
})

it('reads a plan under all field names that the server uses', () => {
  const byKeys = {
    id: 1,
    day: '월',
    member: { id: 7, name: '정하린', photo_url: 'a.png' },
    vehicle_id: 1,
    vehicle_name: '1호차',
    off_vehicle_id: 2,
    off_vehicle_name: '2호차',
    boarding_time: '14:20',
  }
  const byRecords = {
    id: 1,
    day: 'MON',
    member_id: 7,
    member_name: '정하린',
    member_photo: 'a.png',
    vehicle: { id: 1, name: '1호차' },
    off_vehicle: { id: 2, name: '2호차' },
    boarding_time: '14:20:00',
  }
  expect(readPlan(byRecords)).toEqual(readPlan(byKeys))
  expect(readPlan({ day: '화', vehicle: 3, boarding_time: '8:05' })).toMatchObject({
    day: '화',
    vehicle_id: 3,
    vehicle_name: '',
    off_vehicle_id: null,
    boarding_time: '08:05',
  })
})
