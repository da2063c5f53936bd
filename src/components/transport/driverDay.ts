import type { DayPlan, RideDirection, TransportSession } from '@/api/transport'
import {
  clockText,
  isAlertPending,
  isAwaited,
  isDone,
  minuteOfDay,
  OTHER,
  planSessionKey,
  rideSummary,
  runGroups,
  UNSET,
  type Rider,
  type RunGroup,
} from './transportDay'

/** Sorts riders and runs without a time last. */
const NO_TIME = 999_999

export type RunProgress = ReturnType<typeof runProgress>[number]
/** Returns the progress of each run, the earliest first. */
export const runProgress = (plans: readonly Rider[], sessions: readonly TransportSession[]) =>
  runGroups(plans, sessions, 'any', undefined, '이름 없는 회차')
    .slice(1)
    .flatMap((group) => (group.key === OTHER ? unknownRuns(group, sessions) : group))
    .map(({ key, label, start = NO_TIME, plans: riders }) => ({
      key,
      label,
      start,
      timeHint: start < 24 * 60 ? `시작 ${clockText(start)} 기준` : '예정 시간이 입력되지 않았습니다',
      ...dayTotals(riders),
    }))

/** Splits the group of runs that are no longer driven into one group per run. */
function unknownRuns(group: RunGroup, sessions: readonly TransportSession[]) {
  const runOf = (plan: DayPlan) => planSessionKey(plan, sessions, 'any')
  return [...new Set(group.plans.map(runOf))].map((key) => ({
    ...group,
    key,
    plans: group.plans.filter((plan) => runOf(plan) === key),
  }))
}

/**
 * Returns the run to show first: today the next one with riders left, on other days the first one with riders
 * left.
 */
export function nextRun(runs: readonly RunProgress[], now?: number) {
  const timed = runs.filter(({ key }) => key !== UNSET)
  const open = timed.filter(({ boarding, off }) => boarding.pending || off.pending)
  const due = now === undefined ? undefined : open.find(({ start }) => start >= now)
  return due ?? open[0] ?? timed[0] ?? runs[0]
}

/** Counts the day's rides. A ride that another vehicle drives is left out. */
export function dayTotals(plans: readonly Rider[]) {
  const summaryOf = (way: RideDirection) =>
    rideSummary(
      plans.filter(({ elsewhere }) => elsewhere !== way),
      way,
    )
  return { total: plans.length, boarding: summaryOf('boarding'), off: summaryOf('off') }
}

/** Counts rides that are recorded, but whose guardian hasn't been notified. */
export const untoldCount = (plans: readonly DayPlan[]) =>
  (['boarding', 'off'] as const)
    .map((way) => plans.filter((plan) => isDone(plan, way) && isAlertPending(plan, way)).length)
    .reduce((sum, count) => sum + count)

/** Returns the riders who haven't boarded or got off yet, sorted by planned time. */
export function unfinished(plans: readonly Rider[]) {
  const timeOf = ({ boarding_time }: DayPlan) => minuteOfDay(boarding_time) ?? NO_TIME
  const nameOf = ({ member }: DayPlan) => member?.name ?? ''
  return plans
    .filter((plan) => isAwaited(plan, 'boarding') || isAwaited(plan, 'off'))
    .sort((one, other) => timeOf(one) - timeOf(other) || nameOf(one).localeCompare(nameOf(other), 'ko'))
}
