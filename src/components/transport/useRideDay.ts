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
import { usePolling } from '@/composables/usePolling'
import { isAsking } from '@/core/overlay/ask'
import { seoulMinute, todayInSeoul } from '@/utils/dates'
import {
  ALL,
  isAboutNow,
  isAlertPending,
  isDone,
  minuteOfDay,
  pickNextSession,
  planSessionKey,
  runGroups,
  withRider,
  type Rider,
  type RunGroup,
  type RunView,
} from './transportDay'
import { useRiders } from './useRiders'

/** How long a loaded list counts as current. After that, a colleague may have recorded riders of the same vehicle. */
const FRESH_MS = 15_000
/** Retry interval without a connection: a driver has no free hand to press a button. */
const RETRY_MS = 5_000
const LONGEST_RETRY_MS = 60_000
/** Minutes after its start during which a run waits for late riders. */
const LATE = 30
/** After this time without a touch the driver has probably finished the run. */
const REST_MS = 30 * 60_000
/** Interval at which an open list is loaded again, and how long after a touch it waits. */
const [AGAIN_MS, CALM_MS] = [3 * 60_000, 60_000]

export type RideDay = ReturnType<typeof useRideDay>
/** One vehicle's day for those who record its rides. It opens on the run that is due. */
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
    /** The vehicle chosen on the previous screen. */
    first?: Vehicle['id']
    /** Whether the list opens on the run that is due and later goes on to the next one. */
    follows?: () => boolean
  },
) {
  const today = ref(todayInSeoul())
  const date = ref(today.value)
  /** Rides are recorded with the current time, so only today's list can record them. */
  const isToday = computed(() => date.value === today.value)
  const vehicle = ref(first)
  /**
   * The vehicle chosen by the user. Only this one reloads the day when it changes: the server's default vehicle arrives with the
   * day itself.
   */
  const picked = ref(first)
  const vehicles = shallowRef<Vehicle[]>([])
  const direction = ref<RideDirection>('boarding')
  const selected = ref(ALL)
  const isPendingOnly = ref(false)
  const isUntoldOnly = ref(false)
  const readAt = ref(0)
  /** Whether the last reload failed: the list can be read, but nothing can be recorded. */
  const isOutdated = ref(false)
  /**
   * Whether the next response may choose the run. A reload keeps the chosen run: other riders under the driver's finger could be
   * recorded by mistake.
   */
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
  const groups = computed(() =>
    runGroups(plans.value, data.value?.sessions ?? [], viewOf(direction.value), direction.value),
  )
  /** The chosen group, or all riders if the vehicle on screen has no such group. */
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
  usePolling({
    shown: () => data.value,
    read: reload,
    isDue: () => isOutdated.value && !loading.value,
    every: RETRY_MS,
    longest: LONGEST_RETRY_MS,
  })
  usePolling({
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
    /** Whether a list is on screen; it stays there during a reload. */
    hasAnswer: computed(() => !!data.value),
    /** `false` while the number of riders is unknown, which must not be shown as 0. */
    isKnown: computed(() => !!data.value && !error.value),
    isOutdated,
    readAt: computed(() => seoulMinute(new Date(readAt.value)).slice('YYYY-MM-DDT'.length)),
    error,
    reload,
    refresh,
    beginDay,
    isToday,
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

  /** Reloads at the user's request, and chooses the run that is due. */
  function refresh() {
    openAnew()
    return reload()
  }

  /** Prepares the list for a new morning: boarding comes first, and the driver may have another bus. */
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

  /** Updates `today`, as a page may stay open overnight. Returns whether the list still shows today. */
  function judgeDay() {
    today.value = todayInSeoul()
    return isToday.value
  }

  /** Reloads when the page is visible or online again. */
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

  /** Whether riders may move in the list: no question is open, and nobody has touched the list for a minute. */
  function isCalm() {
    return !isAsking() && isUntouchedFor(CALM_MS)
  }
  function isUntouchedFor(duration: number) {
    return Date.now() - touchedAt >= duration
  }

  /** Returns the key of the group in which a rider is listed. */
  function groupKeyOf(plan: DayPlan) {
    const runs = data.value?.sessions ?? []
    return planSessionKey(withRider(plan, vehicle.value), runs, viewOf(direction.value), direction.value)
  }

  /**
   * Returns why a rider was probably included in a bulk action by mistake, such as a ride at another time. The guardian would be
   * notified of the ride.
   */
  function doubtAbout(plan: Rider) {
    const key = groupKeyOf(plan)
    const runStart = groups.value.find((run) => run.key === key)?.start
    const isDue = (minute?: number) => minute === undefined || isAboutNow(minute, currentMinute())
    if (direction.value === 'boarding') {
      if (plan.only === 'off') return '하차만 이용'
      return !isDue(minuteOfDay(plan.boarding_time) ?? runStart) && '지금 탑승 시간이 아님'
    }
    if (plan.only === 'boarding' && runStart === undefined && tellsWayHome()) return '탑승만 이용'
    if (!isDue(runStart)) return '지금 하차 시간이 아님'
    return plan.only !== 'off' && !isDone(plan, 'boarding') && '오늘 탑승 기록 없음'
  }

  /**
   * Whether a plan without a way home means that the rider only comes. If nobody has a run home and most plans name no way home, it
   * is the same as the way there.
   */
  function tellsWayHome() {
    const hasRuns = groups.value.some(({ start }) => start !== undefined)
    return hasRuns || plans.value.filter(({ only }) => only === 'boarding').length * 2 < plans.value.length
  }

  /**
   * Returns the riders who aren't recorded yet, also not by a colleague, so that no guardian is notified
   * twice. `gone` holds riders who have been removed from the list. In a bulk action, it also holds those who have been moved to
   * another run or vehicle; a single rider may be at the door all the same.
   */
  async function stillPending(riders: readonly DayPlan[], isBulk: boolean) {
    const known = isFresh() ? plans.value : ridersIn(await read())
    // Compare the planned groups: a colleague may have recorded a ride home under another run.
    const placeOf = (plan: DayPlan) =>
      isBulk ? `${plan.id} ${groupKeyOf({ ...plan, record: undefined })}` : plan.id
    const recorded = new Map(known.map((plan) => [placeOf(plan), isDone(plan, direction.value)]))
    return {
      pending: riders.filter((plan) => recorded.get(placeOf(plan)) === false),
      gone: riders.filter((plan) => !recorded.has(placeOf(plan))),
    }
  }

  /** Whether the list was loaded in the last seconds. `Math.abs` also covers a phone clock that was set back. */
  function isFresh() {
    return Math.abs(Date.now() - readAt.value) < FRESH_MS
  }
}
const currentMinute = () => minuteOfDay(seoulMinute(new Date()).slice('YYYY-MM-DDT'.length))!
