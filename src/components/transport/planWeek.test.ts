import { expect, it } from 'vitest'
import type { TransportSession } from '@/api/transport'
import {
  blankDay,
  fitRuns,
  openingWeek,
  planWrite,
  planUpdate,
  runChoices,
  storedWeek,
  vehicleRuns,
  weekOf,
  writtenDays,
  type PlanDayEntry,
} from './planWeek'

const day = (entry: Partial<PlanDayEntry>) => ({ ...blankDay(), use: true, ...entry })
const session = (id: number, kind: string, vehicle: TransportSession['vehicle'], start_time: string) =>
  ({ id, kind, vehicle, start_time, name: `${id}회` }) as TransportSession
const SESSIONS = [
  session(3, 'off', 1, '16:00:00'),
  session(2, 'both', { id: 1 }, '15:00:00'),
  session(1, 'boarding', '1', '14:00:00'),
  session(9, 'boarding', 2, '08:00:00'),
]
const RUNS = vehicleRuns(SESSIONS, '1')

const NOTHING = { off_vehicle: null, session_id: null, off_session_id: null, boarding_time: null }
it.each([
  ['a day switched off', day({ use: false, vehicle: '1' }), null],
  ['no vehicle either way', day({ session_id: '1', boarding_time: '14:00' }), null],
  [
    'only taken home: kept under that vehicle, without a run and a time to board',
    day({ off_vehicle: '2', session_id: '1', off_session_id: '8', boarding_time: '14:00' }),
    { ...NOTHING, vehicle: 2, off_session_id: 8 },
  ],
  [
    'the same vehicle both ways',
    day({ vehicle: '1', off_vehicle: '1', session_id: '1' }),
    { ...NOTHING, vehicle: 1, session_id: 1 },
  ],
  [
    'another vehicle home',
    day({ vehicle: '1', off_vehicle: '2', boarding_time: '14:00' }),
    { ...NOTHING, vehicle: 1, off_vehicle: 2, boarding_time: '14:00' },
  ],
])('saves %s', (_case, entry, written) => {
  const places = { day: '화', get_on_place: '', get_off_place: '' }
  expect(planWrite('화', entry)).toEqual(written && { ...written, ...places })
})

it('reads plans in every format, and writes them back unchanged', () => {
  const plans = [
    { day: 'MON', vehicle: { id: 1 }, boarding_time: '14:20:00', session_id: 2, off_vehicle_id: 3 },
    { day: '금', vehicle_id: 2, get_on_place: '정문' },
  ]
  const week = weekOf(plans)
  expect(week.월).toEqual(
    day({ vehicle: '1', off_vehicle: '3', session_id: '2', boarding_time: '14:20', get_on_place: '' }),
  )
  expect(week.화).toEqual(blankDay())
  const written = writtenDays(storedWeek(plans))
  expect(written.map((plan) => [plan.day, plan.vehicle])).toEqual([
    ['월', 1],
    ['금', 2],
  ])
  expect(weekOf(written)).toEqual(week)
})

const STORED = {
  day: '화',
  vehicle: 1,
  off_vehicle: 2,
  session_id: 9,
  off_session_id: 8,
  get_on_place: '정문',
}
it.each([
  ['a place, whose run nobody may see', STORED, { get_on_place: '후문' }, { get_on_place: '후문' }],
  [
    'a place, without a word of the vehicles',
    { day: '화', get_on_place: '정문' },
    { get_on_place: '후문' },
    { get_on_place: '후문' },
  ],
  [
    'the vehicle, whose run goes along',
    STORED,
    { vehicle: '3', session_id: '' },
    { vehicle: 3, session_id: null },
  ],
])('changes only %s', (_case, plan, edit, changed) => {
  const before = weekOf([plan]).화
  const stored = storedWeek([plan]).화
  expect(stored).toEqual(plan)
  expect(planUpdate('화', before, before, stored)).toEqual(plan)
  expect(planUpdate('화', { ...before, ...edit }, before, stored)).toEqual({ ...plan, ...changed })
})

it('starts with the bus on every day and one day switched on', () => {
  const week = openingWeek(2, '수')
  expect(
    Object.values(week)
      .map(({ vehicle, use }) => `${vehicle}${use ? '!' : ''}`)
      .join(' '),
  ).toBe('2 2 2! 2 2 2 2')
})

it("lists a vehicle's runs by direction, those of both ways in both", () => {
  expect(runChoices(RUNS.boarding).map(({ label }) => label)).toEqual(['1회 (14:00)', '2회 (15:00)'])
  expect(RUNS.off.map(({ id }) => id)).toEqual([2, 3])
})

it.each([
  ['its own runs stay', { vehicle: '1', session_id: '2', off_session_id: '3' }, ['2', '3']],
  [
    'runs of another vehicle or direction go',
    { vehicle: '1', session_id: '9', off_session_id: '1' },
    ['', ''],
  ],
  ['without a vehicle the run waits', { session_id: '1', off_session_id: '3' }, ['1', '']],
  [
    'the way home follows its own vehicle',
    { vehicle: '2', off_vehicle: '1', off_session_id: '3' },
    ['', '3'],
  ],
])('after another vehicle was chosen, %s', (_case, entry, kept) => {
  const { session_id, off_session_id } = fitRuns(day(entry), (vehicle) =>
    vehicle === '1' ? RUNS : undefined,
  )
  expect([session_id, off_session_id]).toEqual(kept)
})
