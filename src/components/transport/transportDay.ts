import {
  readPlan,
  type DayPlan,
  type ReadPlan,
  type RideDirection,
  type TransportKey,
  type TransportSession,
} from '@/api/transport'
import { DIRECTION_LABELS } from '@/utils/rideDirections'

/** `any` is for drivers' screens, which show the runs of both directions. */
export type RunView = RideDirection | 'any'

const DAY_MINUTES = 24 * 60
const USUAL_WINDOW = { before: 30, after: 15 }

/** Converts "08:30:00" to 510. Returns `undefined` for an invalid time. */
export function minuteOfDay(time: string | null | undefined): number | undefined {
  const [hours, minutes] = (time ?? '').slice(0, 5).split(':').map(Number)
  const total = hours! * 60 + minutes!
  return Number.isFinite(total) ? total : undefined
}
export const clockText = (minute: number) =>
  [Math.floor(minute / 60), minute % 60].map((part) => String(part).padStart(2, '0')).join(':')

export const shownTime = (time: string | null | undefined) => (time ? time.slice(0, 5) : '-')

/** Names a run by its direction and time, because runs have no names of their own. */
export const runName = (kind: RideDirection, start: string) => `${DIRECTION_LABELS[kind]} ${shownTime(start)}`

const shifted = (minute: number, by: number) => (((minute + by) % DAY_MINUTES) + DAY_MINUTES) % DAY_MINUTES
type RunWindow = Pick<TransportSession, 'start_time' | 'window_before_min' | 'window_after_min'>
/** Returns the first and last time at which a ride counts for a run, such as "23:40" and "00:20". */
export function runWindow({ start_time, window_before_min, window_after_min }: RunWindow) {
  const start = minuteOfDay(start_time) ?? 0
  return [-Number(window_before_min ?? 0), Number(window_after_min ?? 0)].map((by) =>
    clockText(shifted(start, by)),
  ) as [string, string]
}

/** Whether somebody has boarded, or has got off. */
export const isDone = ({ record }: DayPlan, direction: RideDirection) =>
  Boolean(direction === 'boarding' ? record?.boarding_time : record?.off_time)
/** Whether the guardian hasn't been notified of the ride. Also true before the ride. */
export const isAlertPending = ({ record }: DayPlan, direction: RideDirection) =>
  (direction === 'boarding' ? record?.sent_boarding_alert : record?.sent_off_alert) !== true

export type Rider = DayPlan & {
  /** The direction that another vehicle drives, if this vehicle drives only the other one. */
  elsewhere?: RideDirection
  /** The direction in which this member takes the bus, if it is only one. */
  only?: RideDirection
}
/** Returns the plan with its member under `member`, whatever field names the server used. */
export function withRider(plan: DayPlan, vehicle?: TransportKey) {
  const { member_id, member_name, photo_url, ...read } = readPlan(plan)
  return {
    ...plan,
    elsewhere: drivenElsewhere(read, vehicle),
    only: onlyWay(read),
    member: { photo_url, ...plan.member, id: member_id ?? undefined, name: member_name },
  }
}
function drivenElsewhere(
  { vehicle_id: on, off_vehicle_id: off }: Pick<ReadPlan, 'vehicle_id' | 'off_vehicle_id'>,
  vehicle?: TransportKey,
): RideDirection | undefined {
  if (on === null || off === null || String(on) === String(off)) return
  if (String(on) === String(vehicle)) return 'off'
  if (String(off) === String(vehicle)) return 'boarding'
}
/**
 * Returns the direction of a member who rides only one way. Plans name a boarding vehicle also for members who only ride home, but
 * no time, run or stop.
 */
export function onlyWay(
  plan: Pick<ReadPlan, 'session_id' | 'boarding_time' | 'get_on_place'> &
    Pick<ReadPlan, 'off_vehicle_id' | 'off_session_id' | 'get_off_place'>,
): RideDirection | undefined {
  const comes = !!(plan.session_id || plan.boarding_time || plan.get_on_place)
  const leaves = !!(plan.off_vehicle_id || plan.off_session_id || plan.get_off_place)
  if (comes !== leaves) return comes ? 'boarding' : 'off'
}
/** Whether this vehicle still waits for the rider. */
export const isAwaited = (plan: Rider, direction: RideDirection) =>
  !isDone(plan, direction) && plan.elsewhere !== direction

/** Whether a planned ride may be recorded now. The stops of a run lie within an hour of its start. */
export const isAboutNow = (minute: number, now: number) => Math.abs(minute - now) <= 60

/** Returns the texts about a rider who boards or gets off. */
export function riderTexts(plan: DayPlan, direction: RideDirection) {
  const { member, record, get_on_place, get_off_place } = plan
  const isBoarding = direction === 'boarding'
  return {
    name: member?.name || '-',
    place: (isBoarding ? get_on_place : get_off_place) || '-',
    planned: shownTime(plan.boarding_time),
    recorded: shownTime(isBoarding ? record?.boarding_time : record?.off_time),
    isDone: isDone(plan, direction),
    isUntold: isAlertPending(plan, direction),
  }
}

const goes = ({ kind }: TransportSession, view: RunView) =>
  view === 'any' || !kind || kind === 'both' || kind === view
const startOf = ({ start_time }: TransportSession) => minuteOfDay(start_time) ?? 9999
const drivenRuns = (sessions: readonly TransportSession[], view: RunView) =>
  sessions.filter((run) => run.is_active !== false && goes(run, view))
/** Returns the active runs, the earliest first. */
export const runsOf = (sessions: readonly TransportSession[], view: RunView) =>
  drivenRuns(sessions, view).sort((a, b) => startOf(a) - startOf(b))

export const ALL = 'all'
export const UNSET = 'unset'
export const OTHER = 'other'
const ELSEWHERE = 'elsewhere'
export const keyOf = (id: TransportKey) => `session-${id}`
/** Returns the id of a group's run, or `null` if the group isn't a run. */
export const sessionOf = (key: string) => (key.startsWith('session-') ? Number(key.slice(8)) : null)

/**
 * Returns the key of a rider's group. For boarding it is the planned run, or else the first one that fits the planned time. For
 * getting off it is the recorded run, or else the planned one, or else the boarding run if it also takes people home. Riders whom
 * another vehicle drives in `direction` belong to `ELSEWHERE`.
 */
export function planSessionKey(
  plan: Pick<Rider, 'session_id' | 'off_session_id' | 'boarding_time' | 'record' | 'elsewhere'>,
  sessions: readonly TransportSession[],
  view: RunView,
  direction?: RideDirection,
): string {
  if (direction && plan.elsewhere === direction) return ELSEWHERE
  const { session_id, off_session_id, record } = plan
  if (view === 'off') {
    const both = sessions.find(
      ({ id, kind }) => String(id) === String(session_id) && (!kind || kind === 'both'),
    )
    const run = record?.off_session_id || off_session_id || both?.id
    return run ? keyOf(run) : UNSET
  }
  if (session_id) return keyOf(session_id)
  const planned = minuteOfDay(plan.boarding_time)
  const run = planned !== undefined && drivenRuns(sessions, view).find((one) => takesAt(one, planned))
  return run ? keyOf(run.id) : UNSET
}

/** Whether a planned time is close enough to a run's start to belong to it. A time after midnight never fits a late run. */
export function takesAt({ start_time, window_before_min, window_after_min }: RunWindow, minute: number) {
  const start = minuteOfDay(start_time)
  if (start === undefined) return false
  const { before, after } = USUAL_WINDOW
  return start - (window_before_min ?? before) <= minute && minute <= start + (window_after_min ?? after)
}

export interface RunGroup {
  key: string
  label: string
  /** Minute of the day; missing if the group isn't a run. */
  start?: number
  plans: DayPlan[]
  pending: number
}
/**
 * Groups the riders: first everybody whom this vehicle drives, then each run, then riders without a run, then those whose run
 * isn't in `sessions`, so that everybody counted is also listed, and last those whom another vehicle drives in `direction`, so
 * that the driver can find them. Empty groups are left out, except the first.
 */
export function runGroups(
  plans: readonly Rider[],
  sessions: readonly TransportSession[],
  view: RunView,
  /** Missing on the overview, which shows both directions. */
  direction?: RideDirection,
  nameless = '회차',
): RunGroup[] {
  const group = (key: string, label: string, start?: number): RunGroup => ({
    key,
    label,
    start,
    plans: [],
    pending: 0,
  })
  const all = group(ALL, '전체')
  const other = group(OTHER, '기타 회차')
  const groups = [
    ...runsOf(sessions, view).map((run) => group(keyOf(run.id), run.name || nameless, startOf(run))),
    group(UNSET, '시간 미정'),
    other,
    group(ELSEWHERE, '다른 차량 이용'),
  ]
  const byKey = new Map(groups.map((one) => [one.key, one]))
  for (const plan of plans) {
    const own = byKey.get(planSessionKey(plan, sessions, view, direction)) ?? other
    for (const one of own.key === ELSEWHERE ? [own] : [all, own]) {
      one.plans.push(plan)
      if (direction && !isDone(plan, direction)) one.pending++
    }
  }
  return [all, ...groups.filter(({ plans: riders }) => riders.length)]
}

/** Returns the next run by the clock, or else the first one of the day. */
export function pickNextSession(groups: readonly RunGroup[], now: number): string {
  const runs = groups.filter(({ start }) => start !== undefined)
  return (runs.find(({ start }) => start! >= now) ?? runs[0])?.key ?? ALL
}

/** Returns the listed riders of the chosen group, divided by run. */
export function listedGroups(groups: readonly RunGroup[], chosen: RunGroup, listed: readonly DayPlan[]) {
  return (chosen.key === ALL ? groups.filter(({ key }) => key !== ALL) : [chosen])
    .map((group) => {
      const riders = new Set(group.plans)
      return { ...group, plans: listed.filter((plan) => riders.has(plan)) }
    })
    .filter(({ plans }) => plans.length)
}

export function rideSummary(plans: readonly DayPlan[], direction: RideDirection) {
  const done = plans.filter((plan) => isDone(plan, direction)).length
  const alertPending = plans.filter((plan) => isAlertPending(plan, direction)).length
  return { total: plans.length, done, pending: plans.length - done, alertPending }
}
export type RideSummary = ReturnType<typeof rideSummary>
