import { computed, reactive, ref, toRefs } from 'vue'
import { useRoute } from 'vue-router'
import type { ScheduleVisibility } from '@/api/schedule'
import { scheduleVisibilityOptions } from '@/api/schedulePresentation'
import { useListViewReset, useListViewState } from '@/composables/useListViewState'
import { useShownTime, useToday } from '@/composables/useToday'
import type { TableFilterChip } from '@/core/tableTypes'
import { dayOf } from '@/utils/dates'
import { existingDay, monthDays, monthEnd, monthStart, type CalendarEvent } from './calendarDays'

export type ScheduleView = ReturnType<typeof useScheduleView>

/** The calendar's period, its view and the filters of its list. */
export function useScheduleView() {
  const { fullPath, query } = useRoute()
  const view = ref<'calendar' | 'list'>(query.view === 'list' ? 'list' : 'calendar')
  const today = useToday()
  const { shown: date, other: otherDay } = useShownTime(today)
  date.value = existingDay(query.date) ?? today.value
  const filters = reactive({
    visibility: '' as ScheduleVisibility | '',
    start: '',
    end: '',
    repeated: false,
  })
  // A link to an event opens the event's month, not the remembered one.
  if (query.event) useListViewReset()(fullPath)
  useListViewState('schedule-filters', { view, date: otherDay, ...toRefs(filters) })

  const listed = computed(() => {
    const { start, end } = filters
    return { first: start || monthStart(end || date.value), last: end || monthEnd(start || date.value) }
  })
  /** The days to load. Unless it is filtered by date, the list takes its events from those of the calendar: switching loads nothing. */
  const period = computed(() => {
    if (view.value === 'list' && (filters.start || filters.end)) return listed.value
    const days = monthDays(date.value)
    return { first: days[0]!, last: days.at(-1)! }
  })
  const chips = computed(() => {
    const { visibility, start, end, repeated } = filters
    const label = scheduleVisibilityOptions().find(({ value }) => value === visibility)?.label ?? visibility
    const all: (TableFilterChip & { isOn: unknown })[] = [
      { id: 'start', label: `시작일: ${start}`, isOn: start, clear: () => (filters.start = '') },
      { id: 'end', label: `종료일: ${end}`, isOn: end, clear: () => (filters.end = '') },
      {
        id: 'visibility',
        label: `공개 범위: ${label}`,
        isOn: visibility,
        clear: () => (filters.visibility = ''),
      },
      { id: 'repeated', label: '반복 일정만', isOn: repeated, clear: () => (filters.repeated = false) },
    ]
    return all.filter(({ isOn }) => isOn)
  })
  return reactive({ view, today, date, filters, period, chips, resetFilters, matches })

  function resetFilters() {
    Object.assign(filters, { visibility: '', start: '', end: '', repeated: false })
  }

  function matches({ start, end, visibility, group }: CalendarEvent) {
    return (
      dayOf(end || start) >= listed.value.first &&
      dayOf(start) <= listed.value.last &&
      (!filters.repeated || !!group) &&
      (!filters.visibility || visibility === filters.visibility)
    )
  }
}
