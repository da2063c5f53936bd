import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { useEventListener } from '@vueuse/core'
import {
  readTransportDay,
  type DayPlan,
  type RideDirection,
  type TransportDashboardData,
  type Vehicle,
} from '@/api/transport'
import { useLoad } from '@/composables/useLoad'
import { useRepeatedReading } from '@/composables/useRepeatedReading'
import { isAsking } from '@/core/overlay/ask'
import { seoulMinute, todayInSeoul } from '@/utils/dates'
import { DIRECTION_LABELS } from '@/utils/rideDirections'
import {
  ALL,
  ELSEWHERE,
  isAboutNow,
  isAlertPending,
  isDone,
  minuteOfDay,
  pickNextSession,
  runGroups,
  type Rider,
  type RunGroup,
  type RunView,
} from './transportDay'
import { useRiders } from './useRiders'

/** After this long somebody else may have recorded riders of the same vehicle. */
const FRESH_MS = 15_000
/** A driver has no hand free to ask whether the connection is back. */
const RETRY_MS = 5_000
const LONGEST_RETRY_MS = 60_000
/** For so many minutes after its start a run waits for those who are still to come. */
const LATE = 30
/** After this long without a touch the driver is no longer at the stops of the same run. */
const REST_MS = 30 * 60_000
/** A list that stays open is loaded again this often, but not so soon after a touch. */
const [AGAIN_MS, CALM_MS] = [3 * 60_000, 60_000]

export type RideDay = ReturnType<typeof useRideDay>
/** One vehicle's day before those who record it. It opens on the run that is due. */
export function useRideDay(
  center: string,
  {
    viewOf,
    plansOf,
    first,
    follows = () => true,
  }: {
    viewOf: (direction: RideDirection) => RunView
    plansOf: (answer: TransportDashboardData) => DayPlan[] | undefined
    /** The vehicle that somebody has chosen on the screen before. */
    first?: Vehicle['id']
    /** Whether the run that is due is chosen when the list opens. */
    follows?: () => boolean
  },
) {
  const today = ref(todayInSeoul())
  const date = ref(today.value)
  const vehicle = ref(first)
  /** The vehicle that somebody chose: the one that the server names first needs no second reading. */
  const picked = ref(first)
  const vehicles = shallowRef<Vehicle[]>([])
  const direction = ref<RideDirection>('boarding')
  const selected = ref(ALL)
  const isPendingOnly = ref(false)
  const isUntoldOnly = ref(false)
  const readAt = ref(0)
  /** Nobody knows what has happened since: the list can be read, and nothing recorded. */
  const isOutdated = ref(false)
  /** A list that is read again stays with its run: on another one, the next press would meet another child. */
  let isOpening = true
  let touchedAt = Date.now()

  const read = (signal?: AbortSignal) =>
    readTransportDay(center, { vehicle: vehicle.value, date: date.value }, signal)
  const {
    data,
    loading,
    error,
    reload,
    refresh: reloadQuietly,
  } = useLoad({
    key: () => [picked.value, date.value],
    read: (_key, signal) => read(signal),
    failure: '운행 정보를 불러오지 못했습니다.',
  })
  const plans = useRiders(
    () => ridersIn(data.value),
    () => vehicle.value,
  )
  const groups = computed(() => {
    const isElsewhere = ({ elsewhere }: Rider) => elsewhere === direction.value
    const others = plans.value.filter(isElsewhere)
    const own = plans.value.filter((plan) => !isElsewhere(plan))
    const runs = runGroups(own, data.value?.sessions ?? [], viewOf(direction.value), direction.value)
    // Nobody waits for them here, and they can be found all the same.
    const pending = others.filter((plan) => !isDone(plan, direction.value)).length
    return others.length
      ? [...runs, { key: ELSEWHERE, label: '다른 차량 이용', plans: others, pending }]
      : runs
  })
  /** Another vehicle has other runs: then everybody is listed. */
  const group = computed(() => groups.value.find(({ key }) => key === selected.value) ?? groups.value[0]!)
  /** True once all riders of the chosen run are recorded. */
  const isFinished = computed(() => group.value.start !== undefined && !group.value.pending)
  /** Later runs with riders still to record. */
  const later = computed(() => {
    const { start = Infinity } = group.value
    return groups.value.filter((run) => run.start! > start && run.pending)
  })
  const narrowed = computed(() =>
    group.value.plans.filter(
      (plan) =>
        (!isPendingOnly.value || !isDone(plan, direction.value)) &&
        (!isUntoldOnly.value || isAlertPending(plan, direction.value)),
    ),
  )

  watch(data, (answer) => answer && take(answer), { flush: 'sync', immediate: true })
  watch(error, (text) => text && (isOutdated.value = true), { flush: 'sync' })
  watch([date, picked], openAnew, { flush: 'sync' })
  watch([direction, follows], followClock, { flush: 'sync' })
  useEventListener(document, ['pointerdown', 'click'], () => (touchedAt = Date.now()), { capture: true })
  useEventListener(document, 'visibilitychange', comeBack)
  useEventListener(window, 'online', comeBack)
  useEventListener(window, 'offline', () => (isOutdated.value = true))
  useRepeatedReading({
    shown: () => data.value,
    read: reload,
    isDue: () => isOutdated.value && !loading.value,
    every: RETRY_MS,
    longest: LONGEST_RETRY_MS,
  })
  useRepeatedReading({
    shown: () => data.value,
    read: keepUp,
    isDue: () => !isOutdated.value && isCalm(),
    every: AGAIN_MS,
  })

  return reactive({
    date,
    vehicle: computed({ get: () => vehicle.value, set: (id) => (vehicle.value = picked.value = id) }),
    vehicles,
    direction,
    plans,
    groups,
    group,
    selected: computed({ get: () => group.value.key, set: (key) => (selected.value = key) }),
    isPendingOnly,
    isUntoldOnly,
    isFinished,
    next: computed(() => later.value[0]),
    narrowed,
    loading,
    /** A list that is read again stays on screen. */
    hasAnswer: computed(() => !!data.value),
    /** Without an answer nobody knows how many there are: that isn't none. */
    isKnown: computed(() => !!data.value && !error.value),
    isOutdated,
    readAt: computed(() => seoulMinute(new Date(readAt.value)).slice('YYYY-MM-DDT'.length)),
    error,
    reload,
    refresh,
    beginDay,
    /** Rides are recorded as of now: on another day's list they would be wrong. */
    isToday: computed(() => date.value === today.value),
    judgeDay,
    stillPending,
    doubtAbout,
  })

  /** Riders who only ride home may be listed in `today_off_plans` alone. */
  function ridersIn(answer?: TransportDashboardData) {
    const listed = (answer && plansOf(answer)) ?? []
    if (direction.value === 'boarding') return listed
    const others = answer?.today_off_plans?.filter(({ id }) => !listed.some((plan) => plan.id === id))
    return [...listed, ...(others ?? [])]
  }

  function take(answer: TransportDashboardData) {
    readAt.value = Date.now()
    isOutdated.value = false
    judgeDay()
    vehicles.value = answer.vehicles ?? []
    if (!vehicles.value.some(({ id }) => id === vehicle.value))
      vehicle.value = answer.vehicle?.id ?? vehicles.value[0]?.id
    if (isOpening) followClock()
    isOpening = false
  }

  function openAnew() {
    isOpening = true
    judgeDay()
  }

  /** By hand. */
  function refresh() {
    openAnew()
    return reload()
  }

  /** As whoever opens the list this morning finds it: children come first, and the driver may have another bus. */
  function beginDay(now: string) {
    if (!picked.value) vehicle.value = undefined
    direction.value = 'boarding'
    date.value = now
  }

  function followClock() {
    const now = currentMinute()
    if (!follows()) return
    const waits = ({ start = now + 1, pending }: RunGroup) => pending && start <= now && now < start + LATE
    const late = waits(group.value) ? group.value : groups.value.findLast(waits)
    selected.value = late?.key ?? pickNextSession(groups.value, now)
  }

  /** A page may stay open overnight. */
  function judgeDay() {
    today.value = todayInSeoul()
    return date.value === today.value
  }

  /** The phone was in a pocket, or without a connection. */
  function comeBack() {
    if (document.hidden || loading.value || (isFresh() && !isOutdated.value)) return
    void (isUntouchedFor(REST_MS) ? refresh() : reload())
  }

  /** Keeps a list that stays open up to date: loads changed plans, and goes on to the next run once its time has come. */
  async function keepUp() {
    await reloadQuietly()
    const now = currentMinute()
    // A rider who is ill never boards, and must not keep the list on this run.
    const isOver = isFinished.value || (now >= group.value.start! + LATE && isUntouchedFor(REST_MS))
    const due = later.value.find(({ start }) => isAboutNow(start!, now))
    if (follows() && isCalm() && isOver && due) selected.value = due.key
  }

  /** True if nobody is pressing or being asked: riders must not move under a finger. */
  function isCalm() {
    return !isAsking() && isUntouchedFor(CALM_MS)
  }
  function isUntouchedFor(duration: number) {
    return Date.now() - touchedAt >= duration
  }

  /** Returns why a bulk action probably doesn't mean this rider, whose guardian would be told of the ride. */
  function doubtAbout(plan: Rider) {
    const word = DIRECTION_LABELS[direction.value]
    if (plan.only && plan.only !== direction.value) return `${DIRECTION_LABELS[plan.only]}만 이용`
    const isOn = ({ start, plans: riders }: RunGroup) =>
      start !== undefined && riders.some(({ id }) => id === plan.id)
    const own = direction.value === 'boarding' ? minuteOfDay(plan.boarding_time) : undefined
    const planned = own ?? groups.value.find(isOn)?.start
    if (planned !== undefined && !isAboutNow(planned, currentMinute())) return `지금 ${word} 시간이 아님`
    return direction.value === 'off' && !plan.only && !isDone(plan, 'boarding') && '오늘 탑승 기록 없음'
  }

  /**
   * Who of these is not recorded yet, also by somebody else: no guardian is told twice. `gone`: who has been taken off this list
   * meanwhile.
   */
  async function stillPending(riders: readonly DayPlan[]) {
    const known = isFresh() ? plans.value : ridersIn(await read())
    const recorded = new Map(known.map((plan) => [plan.id, isDone(plan, direction.value)]))
    return {
      pending: riders.filter(({ id }) => recorded.get(id) === false),
      gone: riders.filter(({ id }) => !recorded.has(id)),
    }
  }

  /** A phone's clock may be set back meanwhile. */
  function isFresh() {
    return Math.abs(Date.now() - readAt.value) < FRESH_MS
  }
}
const currentMinute = () => minuteOfDay(seoulMinute(new Date()).slice('YYYY-MM-DDT'.length))!
