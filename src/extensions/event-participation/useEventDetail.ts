import { computed, ref, shallowRef, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { useListFilters } from '@/composables/table/useListFilters'
import { useDistinctNames } from '@/composables/useDistinctNames'
import { useToday } from '@/composables/useToday'
import { useMemberTitleText } from '@/core/center/memberTitle'
import type { TableColumn } from '@/core/tableTypes'
import { labelIn, toLabelOptions } from '@/utils/labelIn'
import type { Person } from '@/utils/namesakes'
import { toRevisionRefs } from '../shared/revisions'
import { useMemberInUrl } from '../shared/useMemberInUrl'
import { useRecordMembers } from '../shared/useRecordMembers'
import { useToolFile } from '../shared/useToolFile'
import { useToolLeaveGuard } from '../shared/useToolLeaveGuard'
import { eventParticipationApi as api } from './api'
import { createNextEntryFinder } from './entryTurns'
import { isWithdrawn, toPerson, participantOf } from './events'
import {
  ENTRY_ATTENDANCE_LABELS,
  ENTRY_REGISTRATION_LABELS,
  ENTRY_RESULT_LABELS,
  type EventDivision,
  type EventEntryRow,
} from './records'

type EventTab = 'participants' | 'results' | 'info'
export type EventDetailState = ReturnType<typeof useEventDetail>

const MOST = 1000
const SAVED = '저장했습니다.'

/** Logic of an event's page: its entries, the selection, and moving from one entry to the next. */
export function useEventDetail(code: string, id: string) {
  const route = useRoute()
  const router = useRouter()
  const memberText = useMemberTitleText()
  const { member } = useMemberInUrl()
  const tab = ref<EventTab>('participants')
  const notice = ref('')

  const divisions = computed((): EventDivision[] => page.record.value?.divisions ?? [])
  const filters = useListFilters('event-entry-filters', {
    division_id: {
      label: '부문',
      choices: () => [
        { value: '', label: '전체 부문' },
        ...divisions.value.map(({ id: value, name }) => ({ value, label: name })),
      ],
    },
    registration: narrowedBy('접수', '전체 접수', ENTRY_REGISTRATION_LABELS),
    attendance: narrowedBy('실제 참가', '전체 참가', ENTRY_ATTENDANCE_LABELS),
    result_state: narrowedBy('결과', '전체 결과', ENTRY_RESULT_LABELS),
  })
  const columns = computed<TableColumn<EventEntryRow>[]>(() => [
    { accessorKey: 'selected', header: '선택', cellType: 'select' },
    { accessorKey: 'name', header: '참가자·팀', cellType: 'name' },
    { accessorKey: 'division', header: '부문' },
    { accessorKey: 'content', header: '참가 내용' },
    ...(tab.value === 'results'
      ? ([
          { accessorKey: 'result', header: '결과·수상', exportValue: resultOf },
          { accessorKey: 'published', header: '공개', cellType: 'status', exportValue: publicationText },
        ] as const)
      : ([
          { accessorKey: 'registration', header: '접수', cellType: 'status', exportValue: registrationOf },
          { accessorKey: 'attendance', header: '실제 참가', exportValue: attendanceOf },
        ] as const)),
    {
      accessorKey: 'people',
      header: memberText('회원 이력'),
      exportValue: (row) =>
        membersOf(row)
          .map(({ name }) => name)
          .join(', '),
    },
  ])
  const page = useRecordMembers({
    settings: (signal) => api.settings(code, signal),
    record: (signal) => api.event(code, id, signal),
    failure: '행사를 불러오지 못했습니다. 다시 시도해 주세요.',
    members: {
      columns,
      toPerson: participantOf,
      distinctName: (row) => distinctName(participantOf(row)),
      fetchPage: (params, signal) => api.entries(code, id, params, signal),
      filters,
      query: () => ({ member: member.value }),
      sortKeys: ['name', 'registration', 'attendance', 'published'],
      defaultSortLabel: '등록 순서',
      filename: '행사 참가 목록.xlsx',
    },
    choice: { most: MOST, tooMany: '한 번에 1,000건까지 선택할 수 있습니다. 검색 조건을 좁혀 주세요.' },
  })
  const { record: event, settings, list, choice } = page
  /**
   * Returns a name that distinguishes people with the same name, who may be on different pages of the list.
   */
  const distinctName: (person: Person) => string = useDistinctNames(
    () => event.value?.people.map(toPerson),
    (person) => person,
  )
  const file = useToolFile()
  const isBusy = computed(() => choice.busy.value || file.busy.value)
  useToolLeaveGuard(false, isBusy)

  const opened = shallowRef<EventEntryRow>()
  const isEditing = ref(false)
  const turns = createNextEntryFinder((params) => api.entries(code, id, { ...list.params(), ...params }))

  const isEditable = computed(() => !!event.value?.can_edit && event.value.state === 'active')
  const isAdding = ref(false)
  // Open the dialog for adding participants if `add` is in the query, as after creating an event.
  watch(
    () => !!event.value && 'add' in route.query,
    (isWanted) => {
      if (!isWanted) return
      const { add: _add, ...query } = route.query
      isAdding.value = isEditable.value
      void router.replace({ query, hash: route.hash })
    },
    { immediate: true },
  )
  watch(member, () => (isEditing.value = false))
  // The page may stay open overnight: reload the event, because overdue dates and the default date of
  // payments depend on the server's date.
  watch(useToday(), page.base.refresh)
  watch(tab, () => (notice.value = ''))

  return {
    ...page,
    code,
    event,
    member,
    tab,
    notice,
    file,
    isBusy,
    isEditable,
    isAdding,
    opened,
    isEditing,
    open,
    goOn,
    saved: () => void (notice.value = SAVED),
    tell,
    exportChosen,
    settings,
    publicationText,
    distinctName,
  }

  /** Returns the publication status. Results of a cancelled event are always hidden. */
  function publicationText(row: EventEntryRow) {
    return row.published_at && event.value?.state === 'cancelled' ? '숨김' : publicationOf(row)
  }

  function open(row: EventEntryRow) {
    notice.value = ''
    turns.begin(row.id)
    opened.value = row
    isEditing.value = true
  }

  /** Opens the next entry without a result in the same editor. */
  async function goOn({ id: saved }: { id: number }) {
    const next = await turns.after(saved)
    if (next) return void (opened.value = next)
    isEditing.value = false
    notice.value = '저장했습니다. 현재 조회 조건에서 다음 미입력 항목이 없습니다.'
  }

  /** Reloads everything after an action and shows its success message. */
  async function tell(message: string) {
    await page.refresh()
    notice.value = message
  }

  function exportChosen(format: 'pdf' | 'xlsx' | 'csv') {
    const isRoster = format === 'pdf' && tab.value !== 'results'
    const body = {
      entries: toRevisionRefs(choice.rows.value),
      format,
      ...(format === 'pdf' && { kind: isRoster ? ('roster' as const) : ('results' as const) }),
    }
    return file.save(() => api.export(code, id, body), `행사_${isRoster ? '참가명단' : '참가기록'}.${format}`)
  }
}

const narrowedBy = (label: string, all: string, labels: Record<string, string>) => ({
  label,
  choices: [{ value: '', label: all }, ...toLabelOptions(labels)],
})

export const registrationOf = (row: EventEntryRow) =>
  labelIn(ENTRY_REGISTRATION_LABELS, row.registration) ?? row.registration
export const attendanceOf = (row: EventEntryRow) =>
  labelIn(ENTRY_ATTENDANCE_LABELS, row.attendance) ?? row.attendance
/** Describes an entry's result. A withdrawal comes first, so that nobody awards or publishes the entry by mistake. */
export const resultOf = (row: EventEntryRow) =>
  [
    ...(isWithdrawn(row) ? [ENTRY_REGISTRATION_LABELS.cancelled] : []),
    labelIn(ENTRY_RESULT_LABELS, row.result_state) ?? row.result_state,
    ...row.awards,
  ].join(' · ')
function publicationOf({ published_at, needs_publish }: EventEntryRow) {
  if (!published_at) return '비공개'
  return needs_publish ? '수정 후 재공개 필요' : '공개'
}
export const membersOf = ({ people }: EventEntryRow) =>
  people.flatMap(({ member_id, name }) => (member_id ? { member_id, name } : []))
