import { computed, ref, shallowRef, watch, type Ref } from 'vue'
import { useListFilters } from '@/composables/table/useListFilters'
import { useListViewState } from '@/composables/useListViewState'
import { useToolList } from '@/composables/useToolList'
import { useMemberTitleText } from '@/core/center/memberTitle'
import type { TableColumn } from '@/core/tableTypes'
import { FAILED } from '../shared/texts'
import { seatLockersApi as api } from './api'
import {
  SPACE_STATE_FILTERS,
  spaceKinds,
  spacePeriodText,
  unitStateText,
  type SpaceAssignment,
  type SpaceCounts,
  type SpaceSettingsRecord,
  type SpaceUnit,
} from './records'

/** List of a centre's lockers or seats, with its search and filters. */
export function useUnitList(code: string, settings: Ref<SpaceSettingsRecord>) {
  const memberText = useMemberTitleText()
  const kinds = computed(() => spaceKinds(settings.value))
  const kind = ref(kinds.value[0]!)
  const counts = shallowRef<SpaceCounts>({})
  const filters = useListFilters('space-filters', {
    location: {
      label: '위치',
      ariaLabel: '위치 필터',
      choices: computed(() => [
        { value: '', label: '모든 위치' },
        ...settings.value.locations.map((place) => ({ value: place, label: place })),
      ]),
    },
    archived: {
      label: '보관 여부',
      choices: [
        { value: '', label: '운영 중인 번호' },
        { value: 'true', label: '보관된 번호' },
      ],
    },
    state: {
      label: '사용 상태',
      visible: (): boolean => !isArchive.value,
      choices: computed(() =>
        SPACE_STATE_FILTERS.map(({ value, count, label }) => ({
          value,
          label: `${label} ${counts.value[count] ?? '—'}`,
        })),
      ),
    },
  })
  const isArchive = computed(() => filters.values.archived === 'true')

  const columns = computed<TableColumn<SpaceUnit>[]>(() => [
    { accessorKey: 'label', header: '번호', cellType: 'title' },
    { accessorKey: 'location', header: '위치', cellType: 'plain' },
    { accessorKey: 'note', header: '메모', defaultVisible: false },
    {
      accessorKey: 'member',
      header: memberText('사용 회원'),
      cellType: 'name',
      exportValue: ({ assignment, ...row }) => {
        const { member_name, member_number } = assignment ?? (row as Partial<SpaceAssignment>)
        return [member_name, member_number].filter(Boolean).join(' · ')
      },
    },
    { accessorKey: 'state', header: '상태', cellType: 'status', exportValue: unitStateText },
    {
      accessorKey: 'period',
      header: '사용 기간',
      fullSpan: true,
      exportValue: ({ assignment }) => spacePeriodText(assignment),
    },
    { accessorKey: 'actions', cellType: 'actions' },
  ])
  const list = useToolList<SpaceUnit>({
    key: 'space-units',
    columns,
    async fetchPage(params, signal) {
      const answer = await api.units(
        code,
        { ...params, archived: isArchive.value, state: isArchive.value ? '' : filters.values.state },
        signal,
      )
      if (signal.aborted) return answer
      const { today = settings.value.today } = answer
      counts.value = answer.counts ?? {}
      if (today !== settings.value.today) settings.value = { ...settings.value, today }
      return answer
    },
    filters,
    query: () => ({ kind: kind.value }),
    scope: () => kind.value,
    sortKeys: ['label', 'location', 'member', 'period'],
    defaultSortLabel: '위치·번호순',
    filename: '좌석 사물함 목록.xlsx',
    failure: FAILED,
  })
  const { records } = list

  watch(kinds, (offered) => offered.includes(kind.value) || (kind.value = offered[0]!))
  watch(kind, showAll, { flush: 'sync' })
  // Always start with the first kind (lockers or seats). If the page was left on the other one, this change clears its
  // remembered filters.
  useListViewState('space-kind', { kind })
  kind.value = kinds.value[0]!
  // Load the list again on a new day, when other assignments are overdue.
  watch(
    () => settings.value.today,
    () => records.reload(),
  )

  return {
    kind,
    kinds,
    filters,
    isArchive,
    list,
    isNarrowed: computed(() => !!list.search.value.trim() || !!filters.chips.value.length),
    showAll,
    showFirstPage,
  }

  function showAll() {
    list.table.clearSearch()
    filters.reset()
  }

  function showFirstPage() {
    if (records.page === 1) void records.reload()
    else records.page = 1
  }
}
