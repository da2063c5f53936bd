import {
  readPlan,
  type DayPlan,
  type ReadPlan,
  type RideDirection,
  type TransportKey,
  type TransportSession,
} from '@/api/transport'
import { DIRECTION_LABELS } from '@/utils/rideDirections'

/** "any": the screens of drivers, which show every run whichever way it goes. */
export type RunView = RideDirection | 'any'

const DAY_MINUTES = 24 * 60
const USUAL_WINDOW = { before: 30, after: 15 }

/** "08:30:00" is 510; nothing for what is no time. */
export function minuteOfDay(time: string | null | undefined): number | undefined {
  const [hours, minutes] = (time ?? '').slice(0, 5).split(':').map(Number)
  const total = hours! * 60 + minutes!
  return Number.isFinite(total) ? total : undefined
}
export const clockText = (minute: number) =>
  [Math.floor(minute / 60), minute % 60].map((part) => String(part).padStart(2, '0')).join(':')

export const shownTime = (time: string | null | undefined) => (time ? time.slice(0, 5) : '-')

/** A run has no name of its own: it is called by what it does and when. */
export const runName = (kind: RideDirection, start: string) => `${DIRECTION_LABELS[kind]} ${shownTime(start)}`

const shifted = (minute: number, by: number) => (((minute + by) % DAY_MINUTES) + DAY_MINUTES) % DAY_MINUTES
type RunWindow = Pick<TransportSession, 'start_time' | 'window_before_min' | 'window_after_min'>
/** The first and the last minute in which a ride counts for a run; it may lie across midnight. */
export function runWindow({ start_time, window_before_min, window_after_min }: RunWindow) {
  const start = minuteOfDay(start_time) ?? 0
  return [-Number(window_before_min ?? 0), Number(window_after_min ?? 0)].map((by) =>
    clockText(shifted(start, by)),
  ) as [string, string]
}

/** Whether somebody has boarded, or has got off. */
export const isDone = ({ record }: DayPlan, direction: RideDirection) =>
  Boolean(direction === 'boarding' ? record?.boarding_time : record?.off_time)
/** Whether the guardian has not been told of it, also because nothing has happened yet. */
export const isAlertPending = ({ record }: DayPlan, direction: RideDirection) =>
  (direction === 'boarding' ? record?.sent_boarding_alert : record?.sent_off_alert) !== true

export type Rider = DayPlan & {
  /** The way that another vehicle drives, while this one drives the other way. */
  elsewhere?: RideDirection
  /** The way that this member goes by bus, if it is only one. */
  only?: RideDirection
}
/** With its rider in one place, whichever way the answer names people. */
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
/** Whom this vehicle still waits for. */
export const isAwaited = (plan: Rider, direction: RideDirection) =>
  !isDone(plan, direction) && plan.elsewhere !== direction

/** Whether a planned ride may be recorded now. The stops of a run lie within an hour of its start. */
export const isAboutNow = (minute: number, now: number) => Math.abs(minute - now) <= 60

/** What is said of a rider who boards, or who gets off. */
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
/** The runs that are driven, the earliest first. */
export const runsOf = (sessions: readonly TransportSession[], view: RunView) =>
  drivenRuns(sessions, view).sort((a, b) => startOf(a) - startOf(b))

export const ALL = 'all'
export const UNSET = 'unset'
export const OTHER = 'other'
export const ELSEWHERE = 'elsewhere'
export const keyOf = (id: TransportKey) => `session-${id}`
/** The run that a group stands for; null for those that are no run. */
export const sessionOf = (key: string) => (key.startsWith('session-') ? Number(key.slice(8)) : null)

/**
 * On which run a rider is. Boarding, without one in the plan, it is the first in the answer's order whose window holds the
 * planned time. Getting off it is the recorded one, then the planned one; the run of the morning counts only when it also
 * takes people home.
 */
export function planSessionKey(
  plan: Pick<DayPlan, 'session_id' | 'off_session_id' | 'boarding_time' | 'record'>,
  sessions: readonly TransportSession[],
  view: RunView,
): string {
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

/** Whether a planned time lies in the window of a run. The window of a late run takes nobody of the early morning. */
export function takesAt({ start_time, window_before_min, window_after_min }: RunWindow, minute: number) {
  const start = minuteOfDay(start_time)
  if (start === undefined) return false
  const { before, after } = USUAL_WINDOW
  return start - (window_before_min ?? before) <= minute && minute <= start + (window_after_min ?? after)
}

export interface RunGroup {
  key: string
  label: string
  /** Minute of the day; nothing for what is no run. */
  start?: number
  plans: DayPlan[]
  pending: number
}
/**
 * Everybody of the day first, then each run with its riders, then those without a run, and last those whose run is not among
 * these: nobody is counted without being listed. Groups without riders are left out, but for the first.
 */
export function runGroups(
  plans: readonly DayPlan[],
  sessions: readonly TransportSession[],
  view: RunView,
  direction: RideDirection,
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
  ]
  const byKey = new Map(groups.map((one) => [one.key, one]))
  for (const plan of plans)
    for (const one of [all, byKey.get(planSessionKey(plan, sessions, view)) ?? other]) {
      one.plans.push(plan)
      if (!isDone(plan, direction)) one.pending++
    }
  return [all, ...groups.filter(({ plans: riders }) => riders.length)]
}

/** The run that is due next by the clock, else the first one of the day. */
export function pickNextSession(groups: readonly RunGroup[], now: number): string {
  const runs = groups.filter(({ start }) => start !== undefined)
  return (runs.find(({ start }) => start! >= now) ?? runs[0])?.key ?? ALL
}

/** What is shown of the chosen group, under the runs that the riders are on. */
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
