import { computed, reactive, ref, shallowReactive, shallowRef, type Ref } from 'vue'
import { listMemberOptions, readMember, type Member, type MemberKey } from '@/api/members'
import {
  deleteBoardingPlan,
  listMemberBoardingPlans,
  listSessions,
  listVehicles,
  readPlan,
  saveMemberBoardingPlans,
  type TransportKey,
} from '@/api/transport'
import { createRecordEdits } from '@/composables/recordEdits'
import { useCenter } from '@/composables/useCenter'
import { useLoad } from '@/composables/useLoad'
import { useWrite } from '@/composables/useWrite'
import { useMemberTitle } from '@/core/center/memberTitle'
import { useStaffAccess } from '@/core/center/staffAccess'
import { cancelUnless, isCancelled, isGone } from '@/core/errors'
import { useAsk } from '@/core/overlay/ask'
import { useNotifications } from '@/core/overlay/notifications'
import { ClientError } from '@/utils/clientError'
import { todayInSeoul, WEEKDAYS, weekdayOf } from '@/utils/dates'
import type { FetchPersonPage, PersonSearchResult } from '@/utils/personSearch'
import { aboardText, readAboard } from './planLosses'
import {
  blankDay,
  effectiveOffVehicle,
  fitRuns,
  mapWeek,
  openingWeek,
  vehicleRuns,
  planUpdate,
  storedWeek,
  weekOf,
  writtenDays,
  type PlanDayEntry,
  type PlanWeek,
  type VehicleRuns,
  type Weekday,
  type WrittenWeek,
} from './planWeek'

const PLANS_FAILED = '기존 차량 스케줄을 불러오지 못했습니다.'
const RUNS_FAILED = '차량 시간대를 불러오지 못했습니다.'
const NOTHING_CHOSEN = '요일/차량 최소 1개 필요'

interface PlanFormStart {
  vehicleId?: TransportKey
  defaultDay?: string
  editMemberId?: MemberKey
}

/** The form of a rider's week: the stored plans, the choices and the save. */
export function usePlanForm(start: Readonly<PlanFormStart>, open: Ref<boolean>) {
  const center = useCenter()
  const notify = useNotifications()
  const ask = useAsk()
  const access = useStaffAccess(center)
  const title = useMemberTitle(' 선택 필요')
  const beginning = () =>
    start.editMemberId ? openingWeek() : openingWeek(start.vehicleId, start.defaultDay)
  const week = reactive(beginning()) as PlanWeek
  /** For a new rider: the member chosen in the search. */
  const rider = shallowRef<PersonSearchResult | null>(null)
  /** Whether the form's days were filled from the plans of a rider chosen before. */
  let isTaken = false
  /** `false` if the server may hide some of the rider's days from this employee. */
  let isWhole = true
  const isSaved = ref(false)
  const edits = createRecordEdits<WrittenWeek>(
    PLANS_FAILED,
    mapWeek((day) => `${day}요일`),
  )
  const {
    busy,
    error: saveError,
    problem,
    run,
  } = useWrite('저장하지 못했습니다. 입력을 확인한 뒤 다시 시도해 주세요.', {
    uncertain: '저장 결과를 확인하지 못했습니다. 탑승자 목록에서 반영 여부를 확인해 주세요.',
  })

  const runs = shallowReactive(new Map<string, VehicleRuns>())
  const runReads = new Map<string, Promise<void>>()
  const runsOf = (vehicle: string) => runs.get(vehicle)
  /** The last run that each day had with each bus. */
  const lastRuns = new Map<string, string>()
  /** Each day as it was when it was last switched off. */
  const switchedOff = new Map<Weekday, PlanDayEntry>()

  const member = computed(() => start.editMemberId ?? rider.value?.id)
  const vehicles = useLoad({
    key: center,
    open,
    read: listVehicles,
    failure: '차량 스케줄 입력 정보를 불러오지 못했습니다.',
  })
  const plans = useLoad({ key: member, open, read: readWeek, failure: PLANS_FAILED })
  /** The rider's record, needed only for the name above the form. */
  const person = useLoad({
    key: () => start.editMemberId,
    open,
    read: (id, signal) => readMember(center, id, signal),
    failure: '',
    area: 'transport',
  })
  const chosenVehicles = computed(() => vehiclesOf(week))
  const runLists = useLoad({
    key: chosenVehicles,
    open,
    read: (keys) => Promise.all(keys.map(readRuns)),
    failure: RUNS_FAILED,
  })

  const sources = [vehicles, plans, runLists]
  const loading = computed(() => vehicles.loading.value || plans.loading.value)
  const error = computed(() => sources.find((source) => source.error.value)?.error.value ?? '')
  const dirty = computed(() => {
    const shown = plans.data.value?.shown
    const before = shown && hasPlans(shown) ? shown : beginning()
    return !isSaved.value && JSON.stringify(week) !== JSON.stringify(before)
  })

  return {
    week,
    rider,
    name: computed(() => person.data.value?.name ?? rider.value?.name),
    vehicles: computed(() => vehicles.data.value ?? []),
    runsOf,
    loading,
    error,
    dirty,
    busy,
    saveError,
    /** Whether the stored week may have changed since the form was opened. */
    isChanged: () => isSaved.value || problem.value === 'uncertain',
    retry: () => sources.forEach((source) => source.error.value && void source.reload()),
    findMembers,
    change,
    copy,
    save,
  }

  async function readWeek(id: MemberKey, signal: AbortSignal) {
    const sent = await readPlans(id, signal)
    const shown = weekOf(sent)
    await Promise.all(vehiclesOf(shown).map(readRuns))
    if (!signal.aborted) take(shown)
    return { sent, stored: storedWeek(sent), shown }
  }

  /**
   * Loads the plans and checks that they are complete: a save replaces the whole week, and would delete
   * hidden days.
   */
  async function readPlans(id: MemberKey, signal?: AbortSignal) {
    const sent = await listMemberBoardingPlans(center, id, signal)
    if (access.scope('transport') === 'all') return sent
    const { transport_plan_map: known } = await readMember(center, id, signal).catch(
      (): Partial<Member> => ({}),
    )
    isWhole = !!known
    const seen = weekOf(sent)
    const hidden = WEEKDAYS.filter((day) => known?.[day] && !seen[day].use)
    if (!hidden.length) return sent
    throw new ClientError(
      `${hidden.join('·')}요일에는 담당하지 않는 차량의 탑승 계획이 있어 여기서 바꿀 수 없습니다. 모든 차량을 관리하는 직원에게 요청해 주세요.`,
    )
  }

  /**
   * Fills the form with the chosen member's stored week. If the member has none, the form keeps what the user has
   * entered, but not the week of a member chosen before.
   */
  function take(shown: PlanWeek) {
    lastRuns.clear()
    const isRider = hasPlans(shown)
    if (isRider || isTaken) Object.assign(week, isRider ? structuredClone(shown) : beginning())
    isTaken = isRider
  }

  /** Loads the runs of a vehicle once. */
  function readRuns(vehicle: string) {
    const known = runReads.get(vehicle)
    if (known) return known
    const reading = listSessions(center, vehicle).then(
      (sessions) =>
        void (runReads.get(vehicle) === reading && runs.set(vehicle, vehicleRuns(sessions, vehicle))),
      (cause) => {
        if (runReads.get(vehicle) === reading) runReads.delete(vehicle)
        throw isCancelled(cause) ? cause : new ClientError(RUNS_FAILED)
      },
    )
    runReads.set(vehicle, reading)
    return reading
  }

  /** Returns one page of the members found; the server returns all at once. */
  async function findMembers(
    { search, page, page_size }: Parameters<FetchPersonPage>[0],
    signal: AbortSignal,
  ) {
    const found = await listMemberOptions(center, signal, search)
    const first = (page - 1) * page_size
    return { results: found.slice(first, first + page_size), count: found.length, page }
  }

  /** Changes a day. Switching it off empties it; switching on a day that has a stored plan brings back what it held. */
  function change(day: Weekday, part: Partial<PlanDayEntry>) {
    if (part.use === false) switchedOff.set(day, week[day])
    const isStored = plans.data.value?.shown[day].use
    const before = (part.use && isStored && switchedOff.get(day)) || week[day]
    const entry = part.use === false ? blankDay() : { ...before, ...part }
    week[day] = 'vehicle' in part || 'off_vehicle' in part ? withRuns(day, before, entry) : entry
  }

  /** Fits a day's runs to its new buses. A bus that is chosen again gets its last run back. */
  function withRuns(day: Weekday, before: PlanDayEntry, entry: PlanDayEntry): PlanDayEntry {
    const busesOf = (one: PlanDayEntry) =>
      [`${day} 탑승 ${one.vehicle}`, `${day} 하차 ${effectiveOffVehicle(one)}`] as const
    const [[on, off], [newOn, newOff]] = [busesOf(before), busesOf(entry)]
    lastRuns.set(on, before.session_id).set(off, before.off_session_id)
    const { session_id, off_session_id } = fitRuns(entry, runsOf)
    return {
      ...entry,
      session_id: lastRuns.get(newOn) ?? session_id,
      off_session_id: lastRuns.get(newOff) ?? off_session_id,
    }
  }

  function copy(from: Weekday, to: Weekday[]) {
    for (const day of to) week[day] = fitRuns({ ...week[from] }, runsOf)
  }

  async function save(done: () => unknown) {
    if (!open.value || loading.value || error.value || isSaved.value) return
    const rides = member.value
    if (!rides) return void notify.warning(title.value)
    if (!writtenDays(written()).length && !hasPlans(plans.data.value!.shown))
      return void notify.warning(NOTHING_CHOSEN)
    if (!isWhole && !(await askForOthers())) return
    await run(
      () => send(rides),
      () => {
        isSaved.value = true
        return done()
      },
    )
  }

  function askForOthers() {
    return ask({
      title: '다른 차량도 타는지 확인해 주세요',
      message:
        '담당하지 않는 차량의 탑승 계획은 여기 보이지 않을 수 있습니다. 저장하면 보이지 않는 요일의 계획은 없어집니다.',
      confirmText: '확인하고 저장',
      type: 'warning',
    })
  }

  /**
   * Asks before all of the rider's days are removed, and before today is removed or gets another bus home while the rider is on the
   * way: the driver takes home only those on the list.
   */
  async function mayRemove() {
    const today = weekdayOf(todayInSeoul())
    const days = writtenDays(written())
    const ride = days.find(({ day }) => day === today)
    const home = String(ride?.off_vehicle ?? ride?.vehicle)
    const left = plans.data
      .value!.sent.map(readPlan)
      .filter((plan) => plan.day === today && String(plan.off_vehicle_id ?? plan.vehicle_id) !== home)
    const aboard = await readAboard(center, today, left)
    const isAboard = left.some(({ id }) => aboard?.has(String(id)))
    const isLast = !days.length
    if (!isLast && !isAboard) return true
    const name = person.data.value?.name ?? rider.value?.name ?? '이 탑승자'
    return ask({
      title: isLast ? '탑승 종료' : ride ? '오늘 차량 변경' : '오늘 차량에서 빼기',
      message: [isLast && `${name} 님을 모든 요일의 차량에서 뺄까요?`, isAboard && aboardText(name)]
        .filter(Boolean)
        .join('\n'),
      confirmText: ride ? '변경' : '빼기',
      type: 'error',
    })
  }

  function written() {
    const { stored, shown } = plans.data.value!
    return mapWeek((day) => planUpdate(day, week[day], shown[day], stored[day]))
  }

  /** Replaces the whole week. Days that weren't edited here are sent as they are stored now. */
  async function send(id: MemberKey) {
    // Ask before the stored week is loaded: a colleague may change it while the question is open.
    cancelUnless(await mayRemove())
    let ids: number[] = []
    const present = readPlans(id).then((sent) => {
      ids = sent.flatMap((plan) => plan.id ?? [])
      return storedWeek(sent)
    })
    const days = writtenDays(await edits.mergeWhole(present, written(), plans.data.value!.stored))
    if (days.length) return saveMemberBoardingPlans(center, id, days)
    for (const plan of ids)
      await deleteBoardingPlan(center, plan).catch((cause) => {
        // Ignore a plan that a colleague has already deleted.
        if (!isGone(cause)) throw cause
      })
  }
}

const hasPlans = (week: PlanWeek) => Object.values(week).some(({ use }) => use)
const vehiclesOf = (week: PlanWeek) =>
  [...new Set(Object.values(week).flatMap(({ vehicle, off_vehicle }) => [vehicle, off_vehicle]))].filter(
    Boolean,
  )
