import type { TransportSession } from '../../src/api/transport'
import { seoulInstant, WEEKDAYS, weekdayOf } from '../../src/utils/dates'
import type { Call } from '../core/server'
import { table } from '../core/store'

export interface VehicleRow {
  id: number
  name: string
  /** Id of an employee. */
  driver: number | null
  description: string
}
export const vehicles = table<VehicleRow>('vehicles', () => [
  { id: 1, name: '1호차', driver: 3, description: '가온초 · 새솔중 방면' },
  { id: 2, name: '2호차', driver: null, description: '' },
  {
    id: 3,
    name: '한빛 어린이 통학버스',
    driver: 6,
    description: '주말 대회와 현장 학습에만 운행합니다. 출발 30분 전까지 좌석을 확인해 주세요.',
  },
])

interface RunRow extends TransportSession {
  vehicle: number
}
/**
 * Runs in every form: paired at one time, both directions at once, without a time window, across midnight, and no longer driven.
 */
export const runs = table<RunRow>('runs', () => {
  const run = (id: number, vehicle: number, kind: RunRow['kind'], time: string, more = {}): RunRow => ({
    id,
    vehicle,
    kind,
    name: `${{ boarding: '탑승', off: '하차', both: '승하차' }[kind!]} ${time}`,
    start_time: `${time}:00`,
    window_before_min: 30,
    window_after_min: 15,
    is_active: true,
    ...more,
  })
  return [
    run(1, 1, 'boarding', '14:20'),
    run(2, 1, 'boarding', '16:00'),
    run(3, 1, 'off', '16:00', { window_before_min: 0, window_after_min: 40 }),
    run(4, 1, 'off', '18:10'),
    run(5, 1, 'both', '20:00', { window_before_min: null, window_after_min: null }),
    run(6, 1, 'boarding', '07:40', { is_active: false }),
    run(7, 2, 'boarding', '14:40'),
    run(8, 2, 'off', '19:00'),
    run(9, 2, 'off', '23:50', { window_after_min: 30 }),
  ]
})

export interface PlanRow {
  id: number
  member_id: number
  day: string
  vehicle: number
  off_vehicle: number | null
  session_id: number | null
  off_session_id: number | null
  get_on_place: string
  get_off_place: string
  boarding_time: string | null
}
type Ride = Omit<PlanRow, 'id' | 'member_id' | 'day'>
/** Rides in every state that looks different on screen. */
const RIDES: Partial<Ride>[] = [
  {},
  { session_id: 2, off_session_id: 4, boarding_time: '15:50:00', get_on_place: '새솔중 정문' },
  // Some rides belong to no run. Some of these have neither time nor place.
  { session_id: null, off_session_id: null, boarding_time: '14:05:00' },
  { session_id: null, off_session_id: null, boarding_time: null, get_on_place: '' },
  { session_id: null, boarding_time: null, get_on_place: '' },
  { off_vehicle: 2, off_session_id: 8, get_off_place: '한빛마을 3단지 후문' },
  { session_id: 5, off_session_id: null, boarding_time: '20:00:00' },
  { session_id: 6, boarding_time: '07:40:00' },
  {
    get_on_place: '가온초 후문 건너편 버스 정류장',
    get_off_place: '한빛로 12길 문구점 앞 횡단보도',
  },
]
const OTHER_BUS: Partial<Ride> = { vehicle: 2, session_id: 7, off_session_id: 8, boarding_time: '14:40:00' }

/** Every fourth member rides, the first ones on all seven days. */
export const plans = table<PlanRow>('plans', (make) => {
  const riders = make.list(22, (index) => ({
    member_id: index * 4 - 3,
    days: index <= RIDES.length ? [...WEEKDAYS] : WEEKDAYS.filter((_, day) => day < 5 && (day + index) % 2),
    ride: RIDES[index - 1] ?? (index % 2 ? OTHER_BUS : {}),
  }))
  return riders
    .flatMap(({ member_id, days, ride }) => days.map((day) => ({ member_id, day, ride })))
    .map(({ ride, ...one }, index) => ({
      vehicle: 1,
      off_vehicle: null,
      session_id: 1,
      off_session_id: 3,
      get_on_place: '가온초 후문',
      get_off_place: '한빛로 12',
      boarding_time: '14:20:00',
      ...ride,
      ...one,
      id: index + 1,
    }))
})

/** A passenger's rides on one day. */
export interface RideRow {
  id: number
  plan_id: number
  member_id: number
  vehicle: number
  date: string
  /** Times with a time zone. */
  boarding_time: string | null
  off_time: string | null
  off_session_id: number | null
  sent_boarding_alert: boolean
  sent_off_alert: boolean
}
/**
 * Today some have boarded, and not every guardian was told; the run at 16:00 hasn't begun. The days before are complete.
 */
export const rides = table<RideRow>('rides', (make) => {
  const at = (date: string, time: string) => seoulInstant(`${date}T${time}`)!
  const of = (day: number) => make.rows(plans).rows.filter((plan) => plan.day === weekdayOf(make.day(day)))
  return [0, -1, -2, -3]
    .flatMap((day) =>
      of(day)
        .filter((plan) => plan.vehicle === 1 && (day || plan.session_id !== 2))
        .slice(0, day ? 12 : 3)
        .map((plan, index) => ({
          plan_id: plan.id,
          member_id: plan.member_id,
          vehicle: plan.vehicle,
          date: make.day(day),
          boarding_time: day && index === 4 ? null : at(make.day(day), `14:${18 + index}:07`),
          off_time: day || index === 2 ? at(make.day(day), `16:${10 + index}:32`) : null,
          off_session_id: day || index === 2 ? plan.off_session_id : null,
          sent_boarding_alert: index !== 1 && !(day && index === 4),
          sent_off_alert: day !== 0 && index !== 3,
        })),
    )
    .map((ride, index) => ({ ...ride, id: index + 1 }))
})

/** Returns the weekly rides of all passengers by weekday, as members' records contain them. */
export function ridingWeeks(call: Call) {
  const names = new Map(call.rows(vehicles).rows.map(({ id, name }) => [id, name]))
  const weeks = new Map<number, Record<string, object>>()
  for (const plan of call.rows(plans).rows)
    weeks.set(plan.member_id, {
      ...weeks.get(plan.member_id),
      [plan.day]: {
        vehicle_name: names.get(plan.vehicle) ?? '',
        get_on_place: plan.get_on_place,
        get_off_place: plan.get_off_place,
        boarding_time: plan.boarding_time ?? '',
        ...(plan.off_vehicle && { off_vehicle_name: names.get(plan.off_vehicle) ?? '' }),
      },
    })
  return (member: number) => weeks.get(member) ?? {}
}
