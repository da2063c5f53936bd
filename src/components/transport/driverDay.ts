import type { DayPlan, RideDirection, TransportSession } from '@/api/transport'
import { joined } from '@/utils/joined'
import {
  clockText,
  dueRun,
  isAlertPending,
  isAwaited,
  isDone,
  minuteOfDay,
  OTHER,
  planSessionKey,
  riderTexts,
  rideSummary,
  runGroups,
  UNSET,
  type Rider,
  type RunGroup,
} from './transportDay'

/** After every run of the day. */
const NO_TIME = 999_999

export type RunProgress = ReturnType<typeof runProgress>[number]
/** How far each run is, the earliest first: whoever comes with one and goes home with another counts on each for its way alone. */
export function runProgress(plans: readonly Rider[], sessions: readonly TransportSession[]) {
  const ways = { boarding: ridersByRun('boarding'), off: ridersByRun('off') }
  return [...new Map([...ways.boarding, ...ways.off].map((run) => [run.key, run])).values()]
    .map(({ key, label, start = key === UNSET ? NO_TIME : NO_TIME + 1 }) => {
      const ridersOf = (way: RideDirection) => ways[way].find((run) => run.key === key)?.plans ?? []
      const [coming, leaving] = [ridersOf('boarding'), ridersOf('off')]
      const [boarding, off] = [rideSummary(coming, 'boarding'), rideSummary(leaving, 'off')]
      return {
        key,
        label,
        start,
        timeHint: start < 24 * 60 ? `시작 ${clockText(start)} 기준` : '예정 시간이 입력되지 않았습니다',
        total: new Set([...coming, ...leaving]).size,
        boarding,
        off,
        pending: boarding.pending + off.pending,
        /** What its progress is told by. */
        way: boarding.total ? ('boarding' as const) : ('off' as const),
        /** What is left to do. */
        due: boarding.pending || !off.total ? ('boarding' as const) : ('off' as const),
      }
    })
    .sort((one, other) => one.start - other.start)

  function ridersByRun(way: RideDirection) {
    const own = plans.filter(({ elsewhere }) => elsewhere !== way)
    return runGroups(own, sessions, way, '이름 없는 회차')
      .slice(1)
      .flatMap((group) => (group.key === OTHER ? unknownRuns(group, sessions, way) : group))
  }
}

/** Runs that are no longer driven, each by itself. */
function unknownRuns(group: RunGroup, sessions: readonly TransportSession[], way: RideDirection) {
  const runOf = (plan: DayPlan) => planSessionKey(plan, sessions, way)
  return [...new Set(group.plans.map(runOf))].map((key) => ({
    ...group,
    key,
    plans: group.plans.filter((plan) => runOf(plan) === key),
  }))
}

/** What to look at now: of today the run that needs somebody, of another day the first one. */
export function nextRun(runs: readonly RunProgress[], now = 0) {
  const timed = runs.filter(({ key }) => key !== UNSET)
  return dueRun(timed, now) ?? timed[0] ?? runs[0]
}

/** Who of a run is still to come, each way that it drives. */
export const pendingText = ({ boarding, off }: RunProgress) =>
  joined(boarding.total > 0 && `미탑승 ${boarding.pending}명`, off.total > 0 && `미하차 ${off.pending}명`)

/** Either way counts with the vehicle that drives it. */
export function dayTotals(plans: readonly Rider[]) {
  const summaryOf = (way: RideDirection) =>
    rideSummary(
      plans.filter(({ elsewhere }) => elsewhere !== way),
      way,
    )
  return { total: plans.length, boarding: summaryOf('boarding'), off: summaryOf('off') }
}

/** Alerts that should have been sent by now. */
export const untoldCount = (plans: readonly Rider[]) =>
  (['boarding', 'off'] as const)
    .map(
      (way) =>
        plans.filter((plan) => plan.elsewhere !== way && isDone(plan, way) && isAlertPending(plan, way))
          .length,
    )
    .reduce((sum, count) => sum + count)

/** Who has not boarded or not got off yet, by the time at which that is planned. */
export function unfinished(plans: readonly Rider[]) {
  return plans
    .flatMap((plan) => {
      const way = (['boarding', 'off'] as const).find((one) => isAwaited(plan, one))
      return way ? { id: plan.id, way, record: plan.record, ...riderTexts(plan, way) } : []
    })
    .sort((one, other) => timeOf(one) - timeOf(other) || one.name.localeCompare(other.name, 'ko'))
}
const timeOf = ({ planned }: ReturnType<typeof riderTexts>) => minuteOfDay(planned) ?? NO_TIME
