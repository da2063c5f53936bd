import { computed, reactive, ref } from 'vue'
import { readAttendanceRoster, saveAttendance } from '@/api/attendance'
import { askWhoIsMeant } from '@/composables/askWhoIsMeant'
import { readBeforeWrite } from '@/composables/recordEdits'
import { useLatestNotice } from '@/composables/useLatestNotice'
import { useWrite } from '@/composables/useWrite'
import { useAsk } from '@/core/overlay/ask'
import { briefNames } from '@/utils/briefNames'
import { ClientError } from '@/utils/clientError'
import { formatCount } from '@/utils/count'
import { todayInSeoul } from '@/utils/dates'
import { editedFields, mergeEdits } from '@/utils/edits'
import { misfitsAmong, misfitText } from '@/utils/misfits'
import { ATTENDANCE_CODES, type AttendanceCode } from './attendanceStatus'
import { byName, entryOf, isAttending, matching, rosterRows, type RosterRow } from './rosterRows'
import { createMakeupReminder } from './standingMakeups'
import { useAttendanceRoster } from './useAttendanceRoster'
import { warnOfWrongNews } from './wrongNews'

const FAILED = '저장하지 못했습니다.'
const UNCLEAR = '저장 결과를 확인하지 못했습니다. 출결 기록을 확인한 뒤 다시 시도해 주세요.'
type Entry = ReturnType<typeof entryOf>

/** The attendance of one lesson on one day, as it is being taken. */
export function useAttendanceTaking(center: string, lesson: string, start: string) {
  const notify = useLatestNotice()
  const isDescending = ref(false)
  /** What the server has of each row. */
  const baseline = ref(new Map<string, Entry>())
  /** What a save without an answer changed, row by row: nobody knows whether the server has it, so it is sent again. */
  const unsure = ref(new Map<string, { fields: Set<keyof Entry>; entry: Entry }>())
  /** Whose mark came with all others at once, and wasn't chosen for the row alone. */
  let atOnce = new Set<string>()
  /** What each row had before that: the second press gives it back. */
  let beforeAll = new Map<string, string>()
  const ask = useAsk()
  const remindOfMakeups = createMakeupReminder(center, lesson)

  const writing = useWrite(FAILED, { uncertain: UNCLEAR, owner: () => roster.date.value })
  const roster = useAttendanceRoster(center, lesson, {
    kind: 'ATTENDANCE',
    start,
    failure: '출석 정보를 불러오지 못했습니다.',
    hasSlot: ({ isExpected }) => isExpected,
    onRows: (now) => {
      baseline.value = new Map()
      atOnce = new Set()
      beforeAll = new Map()
      keep(now)
      writing.reset()
    },
  })
  const { date, rows, search, called } = roster

  const expected = computed(() => rows.value.filter(({ isExpected }) => isExpected))
  /** Also who came without a time of that weekday, while a time is chosen. */
  const others = computed(() =>
    rows.value.filter(({ isExpected, slot }) => !isExpected || (!slot && roster.slot.value)),
  )
  const inSlot = computed(() => expected.value.filter(roster.isInSlot))
  const isAllPresent = computed(
    () => inSlot.value.length > 0 && inSlot.value.every(({ status }) => status === '출석'),
  )
  const changed = computed(() => rows.value.filter((row) => row.member_id && editsOf(row).size))
  const ordered = (list: RosterRow[]) => byName(matching(list, search.value), isDescending.value)

  return reactive({
    ...roster,
    isDescending,
    main: computed(() => ordered(inSlot.value)),
    extra: computed(() => ordered(others.value)),
    hasExtra: computed(() => others.value.length > 0),
    isAllPresent,
    isEmpty: computed(() => !inSlot.value.length),
    changed,
    saving: writing.busy,
    error: writing.error,
    hasNewComers,
    setStatus,
    toggleAll,
    save,
    takeUntold,
    tell: notify.info,
  })

  function keep(saved: readonly RosterRow[]) {
    baseline.value = new Map([...baseline.value, ...saved.map((row) => [row.id, entryOf(row)] as const)])
    unsure.value = new Map()
  }

  function editsOf(row: RosterRow) {
    const edited = editedFields(entryOf(row), baseline.value.get(row.id)!)
    return new Set([...(unsure.value.get(row.id)?.fields ?? []), ...edited])
  }

  /** Whether a save would tell that somebody has come. */
  function hasNewComers() {
    return changed.value.some((row) => isAttending(row.status) && editsOf(row).has('status'))
  }

  function setStatus(row: RosterRow, code: AttendanceCode) {
    row.status = ATTENDANCE_CODES[code] ?? '미선택'
    atOnce.delete(row.id)
  }

  /** Also those whom the search hides. */
  function toggleAll() {
    if (!inSlot.value.length) return
    const isOn = isAllPresent.value
    for (const row of inSlot.value) {
      const { id, status } = row
      row.status = isOn ? (beforeAll.get(id) ?? '미선택') : '출석'
      if (isOn) beforeAll.delete(id)
      else beforeAll.set(id, status)
      if (row.status !== '출석') atOnce.delete(id)
      else if (status !== '출석') atOnce.add(id)
    }
    notify.info(
      isOn
        ? '출석 선택을 해제했습니다. 저장을 눌러 반영해 주세요.'
        : `${formatCount(inSlot.value.length)}명을 출석으로 선택했습니다. 저장을 눌러 반영해 주세요.`,
    )
  }

  /** Hands over whose guardians can be told now. */
  async function save(saved: (toTell: string[]) => unknown) {
    if (!(await mayTakeAway())) return
    const ids = changed.value.map(({ id }) => id)
    let sent: RosterRow[] = []
    await writing.run(
      async () => {
        await takeOthersEntries()
        await remindOfMakeups(date.value, noLongerAbsent(), rows.value, called)
        // As they are now: what is marked until the answer comes is still to be saved.
        sent = rows.value.filter(({ id }) => ids.includes(id)).map((row) => ({ ...row }))
        return saveAttendance(center, lesson, date.value, sent.map(entryOf))
      },
      ({ changed_to_present_ids }) => {
        const newly = (changed_to_present_ids ?? []).map(String)
        warnOfWrongNews(
          date.value,
          sent.map((row) => ({ name: called(row), was: statusOf(row), is: row.status })),
        )
        keep(sent)
        notify.success(`저장 완료 (${formatCount(sent.length)}건)`)
        const toTell = new Set([...newly, ...takeUntold(newly)])
        return saved(date.value === todayInSeoul() ? [...toTell] : [])
      },
    )
    if (writing.problem.value !== 'uncertain') return
    const newlyAttending = sent.filter((row) => isAttending(row.status) && !wasAttending(row))
    const doubts = sent.map((row) => [row.id, { fields: editsOf(row), entry: entryOf(row) }] as const)
    unsure.value = new Map([...unsure.value, ...doubts])
    roster.keepUntold(newlyAttending.map(({ member_id }) => member_id))
  }

  function noLongerAbsent() {
    return changed.value.filter((row) => row.status !== '결석' && statusOf(row) === '결석')
  }

  /**
   * Marks that are recorded go only when somebody means it. Every day some have come by themselves or are excused when "전체 출석"
   * is pressed for the others: those stay as they are.
   */
  async function mayTakeAway() {
    const recorded = changed.value.filter((row) => ![row.status, '미선택'].includes(statusOf(row)))
    const taken = recorded.filter(({ status }) => status === '미선택')
    const replaced = recorded.filter(({ id, status }) => status !== '미선택' && atOnce.has(id))
    if (!taken.length && !replaced.length) return true
    const message = [
      ...misfitsAmong(replaced, statusOf).map((group) => misfitText(group, called)),
      ...(taken.length ? [`${briefNames(taken.map(called))}의 출결 기록은 미선택으로 바뀝니다.`] : []),
    ].join('\n')
    if (!replaced.length)
      return ask({
        title: `기록된 출결 ${formatCount(taken.length)}건을 지울까요?`,
        message,
        confirmText: '지우고 저장',
        type: 'warning',
      })
    const whom = await askWhoIsMeant(ask, changed.value.length - replaced.length, {
      title: `이미 기록된 ${formatCount(replaced.length)}명도 출석으로 바꿀까요?`,
      message,
      only: '나머지만 저장',
      all: '모두 출석으로 저장',
      anyway: '바꾸고 저장',
    })
    if (whom === 'fitting') for (const row of replaced) row.status = statusOf(row)
    if (whom) atOnce.clear()
    return !!whom
  }

  /**
   * A child may have checked in since: what nobody edited here stays as it was recorded. A status or a note that was entered
   * here and recorded otherwise meanwhile is told once; the next save writes over it.
   */
  async function takeOthersEntries() {
    const answer = await readBeforeWrite(readAttendanceRoster(center, lesson, date.value), FAILED)
    const now = new Map(rosterRows(answer, date.value).map((row) => [row.id, entryOf(row)]))
    const surprises: string[] = []
    for (const row of rows.value) {
      const entry = now.get(row.id)
      if (!entry) continue
      const edits = editsOf(row)
      const known = [entryOf(row), baseline.value.get(row.id), unsure.value.get(row.id)?.entry]
      const news = (['status', 'reason'] as const)
        .filter((field) => edits.has(field) && !known.some((one) => one?.[field] === entry[field]))
        .map((field) => (field === 'status' ? entry.status : `메모 ‘${entry.reason}’`))
      if (news.length) {
        surprises.push(`${called(row)}(${news.join(', ')})`)
        atOnce.delete(row.id)
      }
      Object.assign(row, mergeEdits(entry, entryOf(row), edits))
      baseline.value.set(row.id, entry)
    }
    if (surprises.length)
      throw new ClientError(
        `그사이 다른 곳에서 출결이 변경되었습니다: ${surprises.join(', ')}. 선택한 상태로 바꾸려면 다시 저장해 주세요.`,
      )
  }

  /** As the server has it. */
  function statusOf({ id }: RosterRow) {
    return baseline.value.get(id)?.status ?? ''
  }
  function wasAttending(row: RosterRow) {
    return isAttending(statusOf(row))
  }

  /** Those whom nobody told because an answer was lost, and who have indeed come. */
  function takeUntold(newly?: string[]) {
    const untold = roster.takeUntold(wasAttending, newly)
    return date.value === todayInSeoul() ? untold : []
  }
}
