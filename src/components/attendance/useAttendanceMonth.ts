import { computed, proxyRefs, ref, shallowRef, watch } from 'vue'
import {
  attendanceCalendarPath,
  type AttendanceCalendarRow,
  type AttendanceCalendarSummary,
} from '@/api/attendance'
import { ATTENDANCE_STATES } from '@/api/attendanceStates'
import { useListFilters } from '@/composables/table/useListFilters'
import { useTableSearch } from '@/composables/table/useTableSearch'
import { useListViewState } from '@/composables/useListViewState'
import { useDistinctNames } from '@/composables/useDistinctNames'
import { usePagedList } from '@/composables/usePagedList'
import { useShownTime, useThisMonth } from '@/composables/useToday'
import { toLabelOptions } from '@/utils/labelIn'
import { ALL_ROWS } from '@/utils/tableColumn'
import { useMonthPreferences } from './monthPreferences'
import { monthRow, type MonthRow } from './monthRows'

const { attendance: _usual, late, absent, ...others } = ATTENDANCE_STATES
const STATUSES = [{ value: '', label: '전체' }, ...toLabelOptions({ late, absent, ...others })]
export type AttendanceMonth = ReturnType<typeof useAttendanceMonth>

/** One month of a lesson's attendance, with its filters, pages and selection. */
export function useAttendanceMonth(center: string, lesson: string, start: string) {
  const preferences = useMonthPreferences()
  const { shown: month, other: otherMonth } = useShownTime(useThisMonth())
  month.value = start
  const filters = useListFilters('attendance-filters', {
    status: { label: '상태', chipLabel: '출석 상태', choices: STATUSES },
  })
  const list = usePagedList<MonthRow, AttendanceCalendarRow>({
    center,
    url: attendanceCalendarPath(lesson),
    filters: () => ({ ...filters.query.value, month: month.value }),
    mapRow: monthRow,
    prefetch: false,
  })
  const { rows, selectedIds, serverPage, queryKey } = list
  const distinctName = useDistinctNames(rows, ({ member_id: id, member_name: name }) => ({ id, name }))
  const search = useTableSearch(() => (selectedIds.value = []))
  const { typedSearch, appliedSearch, searchPending } = search
  const sort = ref(preferences.savedSort.value)
  const pageSize = ref(20)
  const page = ref(1)

  const summary = computed(() => serverPage.value as AttendanceCalendarSummary)
  /** Whether the lesson has make-up classes. Kept while another month loads. */
  const makeup = shallowRef({ isEnabled: false, hasHistory: false })
  const isBlocked = computed(
    () => searchPending.value || serverPage.value.loading || Boolean(serverPage.value.error),
  )
  const selectedKeys = computed(() => new Set(selectedIds.value.map(String)))
  const isAllSelected = computed(
    () => rows.value.length > 0 && rows.value.every(({ id }) => selectedKeys.value.has(id)),
  )
  const pages = computed(() =>
    pageSize.value === ALL_ROWS ? 1 : Math.max(1, Math.ceil(serverPage.value.count / pageSize.value)),
  )

  // Both watchers are synchronous, to reset order and page before the list is requested. `useListViewState` restores `page` last, so
  // that a remembered page isn't reset.
  watch(month, () => (sort.value = preferences.savedSort.value), { flush: 'sync' })
  watch([queryKey, () => appliedSearch.value.trim(), sort, pageSize], () => (page.value = 1), {
    flush: 'sync',
  })
  useListViewState('attendance-table', { month: otherMonth, search: typedSearch, size: pageSize, sort, page })
  watch(serverPage, adopt)
  watch(
    () =>
      JSON.stringify([queryKey.value, appliedSearch.value.trim(), sort.value, pageSize.value, page.value]),
    load,
    { immediate: true },
  )

  return proxyRefs({
    ...list,
    ...search,
    ...preferences,
    month,
    /** Returns the member's name, distinguished from others of the same name. */
    distinctName,
    filters,
    sort,
    pageSize,
    page,
    pages,
    selectedKeys,
    isAllSelected,
    isBlocked,
    loading: computed(() => searchPending.value || serverPage.value.loading),
    error: computed(() => serverPage.value.error),
    /** Null while another page loads. */
    count: computed(() => (isBlocked.value ? null : serverPage.value.count)),
    dates: computed(() => summary.value.dates ?? []),
    reservationOnly: computed(() => new Set(summary.value.reservation_only_dates)),
    makeup,
    toggle,
    toggleAll,
    clearSelection: () => (selectedIds.value = []),
    reset,
  })

  function adopt() {
    const { loading, error, page: answered } = serverPage.value
    if (loading || error) return
    const { makeup_enabled: isEnabled = false, has_makeup_history: hasHistory = false } = summary.value
    makeup.value = { isEnabled, hasHistory }
    // The server may have returned another page than requested.
    if (answered > 0) page.value = answered
  }

  function load() {
    const [key, direction] = sort.value.split('|')
    void list.loadPage({
      search: appliedSearch.value.trim(),
      ordering: `${direction === 'desc' ? '-' : ''}${key}`,
      page_size: pageSize.value,
      page: page.value,
    })
  }

  function toggle({ id }: MonthRow) {
    select([id], !selectedKeys.value.has(id))
  }
  function toggleAll() {
    select(
      rows.value.map(({ id }) => id),
      !isAllSelected.value,
    )
  }
  function select(ids: string[], isOn: boolean) {
    if (isBlocked.value) return
    const others = selectedIds.value.map(String).filter((id) => !ids.includes(id))
    selectedIds.value = isOn ? [...others, ...ids] : others
  }

  function reset() {
    search.clearSearch()
    filters.reset()
    sort.value = preferences.savedSort.value
  }
}
