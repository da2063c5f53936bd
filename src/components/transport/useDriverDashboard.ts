import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { listEvents } from '@/api/schedule'
import { eventsOn } from '@/api/schedulePresentation'
import { readTransportDay, type TransportSession, type Vehicle } from '@/api/transport'
import { useLoad } from '@/composables/useLoad'
import { useToday } from '@/composables/useToday'
import { useStaffAccess } from '@/core/center/staffAccess'
import { onPageReturn } from '@/core/pageReturn'
import { seoulMinute } from '@/utils/dates'
import { listOf } from '@/utils/listOf'
import { nextRun, runProgress } from './driverDay'
import { minuteOfDay } from './transportDay'
import { useRiders } from './useRiders'

/** Loads one vehicle's day and today's events. */
export function useDriverDashboard(center: string, hasEvents: boolean) {
  const access = useStaffAccess(center)
  const today = useToday()
  const date = ref(today.value)
  const vehicle = ref<Vehicle['id']>()
  const picked = ref<Vehicle['id']>()
  const vehicles = shallowRef<Vehicle[]>([])

  const day = useLoad({
    key: () => access.can('transport') && [picked.value, date.value],
    read: (_key, signal) => read(signal),
    failure: '운행 정보',
    area: '운행 정보 조회 실패',
  })
  const events = useLoad({
    key: () => hasEvents && access.can('schedule') && today.value,
    read: async (now, signal) => eventsOn(now, await listEvents(center, undefined, undefined, signal)),
    failure: '오늘 일정',
    area: '오늘 일정 조회 실패',
  })

  const isToday = computed(() => date.value === today.value)
  const plans = useRiders(
    () => {
      const { today_boarding_plans, today_plans } = day.data.value ?? {}
      return listOf(today_boarding_plans ?? today_plans)
    },
    () => vehicle.value,
  )
  const runs = computed(() => runProgress(plans.value, listOf<TransportSession>(day.data.value?.sessions)))
  const next = computed(() => {
    const now = minuteOfDay(seoulMinute(new Date()).slice('YYYY-MM-DDT'.length))
    return nextRun(runs.value, isToday.value ? now : undefined)
  })
  watch(day.data, (answer) => answer && (vehicles.value = listOf(answer.vehicles)), { flush: 'sync' })
  // A screen that shows today moves on to the next day at midnight.
  watch(today, (now, before) => date.value === before && (date.value = now))
  onPageReturn(() => day.loading.value || day.reload())

  return reactive({
    day,
    events,
    date,
    isToday,
    vehicles,
    vehicle: computed({ get: () => vehicle.value, set: (id) => (vehicle.value = picked.value = id) }),
    /** The vehicle chosen by the user; missing while the server's default is shown. */
    picked,
    vehicleName: computed(() => vehicles.value.find(({ id }) => id === vehicle.value)?.name ?? ''),
    plans,
    runs,
    next,
    canRecord: computed(() => access.can('transport', 'manage')),
    /** Whether the user may see rides. `true` for employees while their permissions are loading. */
    hasRides: computed(() => (access.employee.value && !access.ready.value) || access.can('transport')),
    hasSchedule: computed(() => hasEvents && access.can('schedule')),
    refresh,
  })

  /**
   * Loads the day. If the response doesn't name its vehicle, the day is loaded again for the first vehicle.
   */
  async function read(signal: AbortSignal) {
    const ask = () => readTransportDay(center, { vehicle: vehicle.value, date: date.value }, signal)
    const answer = await ask()
    if (signal.aborted || listOf<Vehicle>(answer.vehicles).some(({ id }) => id === vehicle.value))
      return answer
    vehicle.value = answer.vehicle?.id ?? listOf<Vehicle>(answer.vehicles)[0]?.id
    return answer.vehicle || !vehicle.value ? answer : ask()
  }

  function refresh() {
    void day.reload()
    void events.reload()
  }
}
