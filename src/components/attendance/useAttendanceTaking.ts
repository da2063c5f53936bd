import { computed, reactive, ref } from 'vue'
import { readAttendanceRoster, saveAttendance } from '@/api/attendance'
import { useLoad } from '@/composables/useLoad'
import { useWrite } from '@/composables/useWrite'
import { useNotifications } from '@/core/overlay/notifications'
import { todayInSeoul } from '@/utils/dates'
import { ATTENDANCE_CODES, type AttendanceCode } from './attendanceStatus'
import { byName, entryOf, matching, rosterRows, type RosterRow } from './rosterRows'

const FAILED = '저장하지 못했습니다.'
const UNCLEAR = '저장 결과를 확인하지 못했습니다. 출결 기록을 확인한 뒤 다시 시도해 주세요.'
const ATTENDING: readonly string[] = ['출석', '지각', '조퇴']

/** The attendance of one lesson on one day, as it is being taken. */
export function useAttendanceTaking(center: string, lesson: string, start: string) {
  const notify = useNotifications()
  const date = ref(start)
  const slot = ref('')
  const search = ref('')
  const isDescending = ref(false)
  const rows = ref<RosterRow[]>([])
  /** What the server has of each member. */
  const baseline = ref(new Map<string, string>())
  /** Marked as present by a save whose answer was lost: the next answer doesn't name them, and nobody was told. */
  const untold = new Set<string>()

  const roster = useLoad({
    key: date,
    read: async (day, signal) => {
      const answer = await readAttendanceRoster(center, lesson, day, signal)
      if (signal.aborted) return ''
      rows.value = rosterRows(answer, day)
      keep(rows.value)
      untold.clear()
      if (!slots.value.includes(slot.value)) slot.value = ''
      return typeof answer.lesson === 'string' ? answer.lesson : ''
    },
    failure: '출석 정보를 불러오지 못했습니다.',
    area: '출석 조회 실패',
  })
  const writing = useWrite(FAILED, { uncertain: UNCLEAR, owner: () => date.value })

  const expected = computed(() => rows.value.filter((row) => row.isExpected))
  const slots = computed(() =>
    [...new Set(expected.value.map((row) => row.slot))].filter((time) => time).toSorted(),
  )
  const inSlot = computed(() => expected.value.filter((row) => !slot.value || row.slot === slot.value))
  const isAllPresent = computed(
    () => inSlot.value.length > 0 && inSlot.value.every(({ status }) => status === '출석'),
  )
  const changed = computed(() =>
    rows.value.filter(
      (row) => row.member_id && JSON.stringify(entryOf(row)) !== baseline.value.get(row.member_id),
    ),
  )

  return reactive({
    date,
    slot,
    slots,
    search,
    isDescending,
    title: roster.data,
    loading: roster.loading,
    loadError: roster.error,
    reload: roster.reload,
    main: computed(() => byName(matching(inSlot.value, search.value), isDescending.value)),
    extra: computed(() =>
      byName(
        matching(
          rows.value.filter((row) => !row.isExpected),
          search.value,
        ),
        isDescending.value,
      ),
    ),
    hasExtra: computed(() => rows.value.some((row) => !row.isExpected)),
    isAllPresent,
    changed,
    saving: writing.busy,
    error: writing.error,
    setStatus,
    toggleAll,
    save,
  })

  function keep(saved: readonly RosterRow[]) {
    const next = new Map(baseline.value)
    if (saved === rows.value) next.clear()
    for (const row of saved) next.set(row.member_id, JSON.stringify(entryOf(row)))
    baseline.value = next
  }

  function setStatus(row: RosterRow, code: AttendanceCode) {
    row.status = ATTENDANCE_CODES[code] ?? '미선택'
  }

  /** Also those whom the search hides. */
  function toggleAll() {
    const isOn = isAllPresent.value
    for (const row of inSlot.value) row.status = isOn ? '미선택' : '출석'
    notify.info(
      isOn
        ? '출석 선택을 해제했습니다. 저장을 눌러 반영해 주세요.'
        : `${inSlot.value.length}명을 출석으로 선택했습니다. 저장을 눌러 반영해 주세요.`,
    )
  }

  /** Hands over whose guardians can be told now. */
  async function save(saved: (toTell: string[]) => unknown) {
    const sent = changed.value.map(entryOf)
    const before = new Map(baseline.value)
    const wasPresent = (id: string) => ATTENDING.includes(JSON.parse(before.get(id) ?? '{}').status)
    await writing.run(
      () => saveAttendance(center, lesson, date.value, sent),
      ({ changed_to_present_ids: newly }) => {
        keep(rows.value)
        notify.success(`저장 완료 (${sent.length}건)`)
        const present = (id: string) =>
          rows.value.some((row) => row.member_id === id && ATTENDING.includes(row.status))
        const toTell = new Set([...(newly ?? []).map(String), ...[...untold].filter(present)])
        untold.clear()
        return saved(date.value === todayInSeoul() ? [...toTell] : [])
      },
    )
    if (writing.problem.value !== 'uncertain') return
    for (const { member_id, status } of sent)
      if (ATTENDING.includes(status) && !wasPresent(String(member_id))) untold.add(String(member_id))
  }
}
