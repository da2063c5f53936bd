import { computed, reactive, shallowRef, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { listEvents, listPublicEvents } from '@/api/schedule'
import { inScheduleWords } from '@/api/schedulePresentation'
import { useBookedEvents } from '@/composables/useBookedEvents'
import { useCenter } from '@/composables/useCenter'
import { useListViewReset } from '@/composables/useListViewState'
import { useLoad } from '@/composables/useLoad'
import type { TableRowKey } from '@/core/tableTypes'
import { comingDays, dayOf } from '@/utils/dates'
import { calendarEvent, type CalendarEvent } from './calendarDays'
import type { ScheduleView } from './useScheduleView'

const FAILED = '일정을 불러오지 못했습니다.'
const BOOKED_DAYS = 14
const REVERSED = '조회 종료일은 시작일과 같거나 늦어야 합니다.'

/** Loads the events of the days on screen that the user may see. */
export function useScheduleEvents(
  view: ScheduleView,
  isMember: boolean,
  open: (event: CalendarEvent) => unknown,
) {
  const center = useCenter()
  const route = useRoute()
  const router = useRouter()
  const resetView = useListViewReset()
  const isReversed = computed(() => view.period.first > view.period.last)
  const { data, loading, error, reload } = useLoad({
    key: () => !isReversed.value && [view.period.first, view.period.last],
    read: async ([first, last], signal) => {
      const list = isMember ? listPublicEvents : listEvents
      const events = await list(center, first, last, signal).catch(inScheduleWords(FAILED))
      return events.map((event) => calendarEvent(event, isMember))
    },
    failure: FAILED,
    showsServerReason: true,
  })
  const booked = useBookedEvents(
    () => center,
    () => view.today,
    BOOKED_DAYS,
  )
  const events = computed(() => {
    if (error.value || !data.value) return []
    const own = (booked.data.value ?? []).map((event) => calendarEvent(event, isMember))
    const shown = own.filter(
      ({ start }) => dayOf(start) >= view.period.first && dayOf(start) <= view.period.last,
    )
    return [...data.value, ...shown].sort((a, b) => a.start.localeCompare(b.start))
  })
  const selectedIds = shallowRef<TableRowKey[]>([])
  const selected = computed(() => {
    const ids = new Set(selectedIds.value.map(String))
    return events.value.filter(({ id }) => ids.has(String(id)))
  })

  watch(loading, (starts) => starts && (selectedIds.value = []), { flush: 'sync' })
  watch(data, openFromAddress)
  return reactive({
    events,
    loading,
    error: computed(() => (isReversed.value ? REVERSED : error.value)),
    selectedIds,
    selected,
    reload,
    bookedError: booked.error,
    reloadBooked: booked.reload,
    /** Whether the calendar shows days whose bookings aren't loaded. */
    lacksBookings: computed(
      () => !!booked.data.value && view.period.last > comingDays(view.today, BOOKED_DAYS).at(-1)!,
    ),
  })

  function openFromAddress() {
    const asked = data.value?.find(({ id }) => String(id) === route.query.event)
    if (!asked) return
    open(asked)
    const { event: _opened, ...query } = route.query
    resetView({ query })
    void router.replace({ query })
  }
}
