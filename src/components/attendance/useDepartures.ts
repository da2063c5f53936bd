import { computed, reactive, ref } from 'vue'
import { saveDepartures } from '@/api/attendance'
import { isAbsent, isAttending } from '@/api/attendanceStates'
import { askWhomToInclude } from '@/composables/askWhomToInclude'
import { useLatestNotice } from '@/composables/useLatestNotice'
import { useWrite } from '@/composables/useWrite'
import { useMemberTitleText } from '@/core/center/memberTitle'
import { useAsk } from '@/core/overlay/ask'
import { useNotifications } from '@/core/overlay/notifications'
import { onPageReturn } from '@/core/pageReturn'
import { formatCount } from '@/utils/count'
import { timestampOf, seoulDate, todayInSeoul } from '@/utils/dates'
import { withParticle } from '@/utils/particles'
import {
  beginsAfter,
  byName,
  groupText,
  matching,
  normalizeLeaveTime,
  timesOf,
  type RosterRow,
} from './rosterRows'
import { useAttendanceRoster, type MembersToNotify } from './useAttendanceRoster'

const UNCLEAR = '하원 저장 결과를 확인하지 못했습니다. 출결 기록을 확인한 뒤 다시 시도해 주세요.'
const WRONG_HOUR = '하원 시각이 저장한 때로 기록되었습니다. 실제 시각은 출결 내역에서 고쳐 주세요.'
/** "전체 하원" asks before including members whose lesson began less than this many minutes ago or hasn't begun. */
const LATE_DEPARTURE = 30
export type Direction = '' | 'asc' | 'desc'
const turned = (direction: Direction) => (direction === 'asc' ? 'desc' : 'asc')
const LONGEST_EVENING = 6 * 3_600_000
const hasLeft = ({ leave_time }: RosterRow) => leave_time !== null

/** Records departures from one lesson on one day. A recorded departure can't be changed here. */
export function useDepartures(center: string, lesson: string) {
  const notify = useLatestNotice()
  const { warning } = useNotifications()
  const memberText = useMemberTitleText()
  const ask = useAsk()
  const selected = ref(new Set<string>())
  /** Rows selected by "전체 하원". */
  let atOnce = new Set<string>()
  const nameOrder = ref<Direction>('asc')
  const timeOrder = ref<Direction>('')
  /** The running selection by "전체 하원". A save waits for it. */
  let choosing: Promise<unknown> | undefined
  const busy = ref(false)

  const writing = useWrite(UNCLEAR, { busy, uncertain: UNCLEAR, owner: () => roster.date.value })
  const roster = useAttendanceRoster(center, lesson, {
    kind: 'LEAVE',
    start: todayInSeoul(),
    failure: '하원 대상의 출석 정보를 불러오지 못했습니다.',
    onRows: () => {
      clear()
      writing.reset()
    },
  })
  const { date, slot, search, rows } = roster
  const isInUse = () => selected.value.size > 0 || busy.value
  onPageReturn(() => isInUse() || roster.refresh(isInUse))

  const found = computed(() => matching(rows.value, search.value, 'status'))
  const candidates = computed(() =>
    ordered(found.value.filter((row) => isAttending(row.status) && roster.isInSlot(row))),
  )
  const selectable = computed(() =>
    candidates.value.filter((row) => row.member_id && !hasLeft(row)).map(({ id }) => id),
  )
  const isAllSelected = computed(
    () => selectable.value.length > 0 && selectable.value.every((id) => selected.value.has(id)),
  )
  const absentees = computed(() => {
    const absent = found.value.filter(({ status }) => isAbsent(status))
    return nameOrder.value ? byName(absent, nameOrder.value === 'desc') : absent
  })

  return reactive({
    ...roster,
    selected,
    nameOrder,
    timeOrder,
    candidates,
    departed: computed(() => candidates.value.filter(hasLeft).map(({ id }) => id)),
    absentees,
    hasAbsentees: computed(() => rows.value.some(({ status }) => isAbsent(status))),
    isAllSelected,
    saving: busy,
    error: writing.error,
    narrow,
    sortByName,
    sortByTime,
    toggle,
    toggleAll: () => (choosing = toggleAll()),
    save,
  })

  function clear() {
    atOnce = new Set()
    selected.value = new Set()
  }

  function ordered(list: RosterRow[]) {
    if (nameOrder.value) return byName(list, nameOrder.value === 'desc')
    if (!timeOrder.value) return list
    const sign = timeOrder.value === 'desc' ? -1 : 1
    const gone = list.filter(hasLeft)
    const order = (a: RosterRow, b: RosterRow) =>
      sign * (timestampOf(a.leave_time) - timestampOf(b.leave_time))
    return [...gone.toSorted(order), ...list.filter((row) => !hasLeft(row))]
  }

  /** Changes the filter and clears the selection, so that no hidden row stays selected. */
  function narrow(to: { slot?: string; search?: string }) {
    clear()
    slot.value = to.slot ?? slot.value
    search.value = to.search ?? search.value
  }

  function sortByName() {
    timeOrder.value = ''
    nameOrder.value = turned(nameOrder.value)
  }
  function sortByTime() {
    nameOrder.value = ''
    timeOrder.value = turned(timeOrder.value)
  }

  function toggle({ id }: RosterRow) {
    if (!selectable.value.includes(id)) return
    const next = new Set(selected.value)
    if (!next.delete(id)) next.add(id)
    atOnce.delete(id)
    selected.value = next
  }

  /**
   * Returns whether a departure was recorded on a later day. The server sets the current time, even for past days. An evening
   * lesson may end after midnight.
   */
  function isOfLaterDay(time: unknown) {
    return seoulDate(new Date(timestampOf(time) - LONGEST_EVENING)) > date.value
  }

  function selectAll() {
    selected.value = new Set(selectable.value)
    atOnce = new Set(selected.value)
  }

  async function toggleAll() {
    if (isAllSelected.value) {
      clear()
      return notify.info('하원 선택을 해제했습니다.')
    }
    selectAll()
    const chosen = selected.value
    // Load the list again, to include members who have arrived since.
    if (!(await roster.refresh(() => selected.value !== chosen))) return
    selectAll()
    const { size: count } = selected.value
    if (!count) return notify.info('하원 처리할 대상 없음')
    notify.info(`${count}명을 하원 대상으로 선택했습니다. 저장을 눌러 반영해 주세요.`)
  }

  /** Asks before saving if "전체 하원" has selected several lesson times, and one of them has just begun or hasn't begun yet. */
  async function mayLeave() {
    const together = rows.value.filter(({ id }) => atOnce.has(id))
    const staying = together.filter((row) => beginsAfter(row, date.value, -LATE_DEPARTURE))
    if (timesOf(together).length < 2 || !staying.length) return true
    const whom = await askWhomToInclude(ask, selected.value.size - staying.length, {
      title: `${formatCount(staying.length)}명도 하원으로 저장할까요?`,
      message: `${withParticle(groupText(staying), '은')} 아직 수업 시간입니다.`,
      only: '나머지만 저장',
      all: '모두 하원으로 저장',
      anyway: '모두 하원으로 저장',
    })
    if (whom === 'fitting') for (const { id } of staying) selected.value.delete(id)
    if (whom) atOnce = new Set()
    return !!whom
  }

  /** Saves the departures. `saved` receives the members whose guardians can be notified. */
  async function save(saved: (people: MembersToNotify) => unknown) {
    busy.value = true
    await choosing
    busy.value = false
    if (!(await mayLeave())) return
    const sent = selectable.value.filter((id) => selected.value.has(id))
    if (!sent.length) {
      const untold = roster.membersToNotify(hasLeft)
      return untold.memberIds.length
        ? saved(untold)
        : notify.error(memberText('하원 처리할 회원을 선택해 주세요.'))
    }
    await writing.run(
      () =>
        saveDepartures(
          center,
          lesson,
          date.value,
          sent.map((member_id) => ({ member_id })),
        ),
      async ({ changed_to_leave_ids, leave_times: times }) => {
        if (!Array.isArray(changed_to_leave_ids) || !times) {
          roster.keepUntold(sent)
          await roster.reload()
          return notify.info('하원 요청이 처리되었습니다. 현재 기록을 확인해 주세요.')
        }
        const newly = changed_to_leave_ids.map(String)
        for (const row of rows.value)
          row.leave_time = normalizeLeaveTime(times[row.member_id]) ?? row.leave_time
        clear()
        // Load the rows again if needed: only they show departures that were recorded before this save.
        if (!newly.length || roster.hasUntold()) await roster.reload()
        const people = roster.membersToNotify(hasLeft, newly)
        const { length: count } = people.memberIds
        if (!count) return notify.info('새로 하원 처리된 대상이 없습니다. 현재 출결 기록을 확인해 주세요.')
        notify.success(`하원 저장 완료 (${newly.length || count}명)`)
        if (newly.some((id) => isOfLaterDay(times[id]))) warning(WRONG_HOUR, { timeout: false })
        return saved(people)
      },
    )
    if (writing.problem.value === 'uncertain') roster.keepUntold(sent)
  }
}
