import { computed, reactive, ref, watch } from 'vue'
import { readAttendanceRoster, saveAttendance, type AttendanceChange } from '@/api/attendance'
import { askWhomToInclude } from '@/composables/askWhomToInclude'
import { readBeforeWrite } from '@/composables/recordEdits'
import { useLatestNotice } from '@/composables/useLatestNotice'
import { useWrite } from '@/composables/useWrite'
import { useAsk } from '@/core/overlay/ask'
import { useNotifications } from '@/core/overlay/notifications'
import { briefNames } from '@/utils/briefNames'
import { ClientError } from '@/utils/clientError'
import { formatCount } from '@/utils/count'
import { todayInSeoul } from '@/utils/dates'
import { editedFields, mergeEdits } from '@/utils/edits'
import { groupByReason, reasonText } from '@/utils/rowsByReason'
import { withParticle } from '@/utils/particles'
import { ATTENDANCE_CODES, type AttendanceCode } from './attendanceStatus'
import {
  beginsAfter,
  byName,
  entryOf,
  groupText,
  isAttending,
  matching,
  rosterRows,
  timesOf,
  type RosterRow,
} from './rosterRows'
import { createMakeupReminder } from './makeupReminder'
import { NOBODY, useAttendanceRoster, type MembersToNotify } from './useAttendanceRoster'
import { warnAfterCorrection } from './wrongNotice'

const FAILED = '저장하지 못했습니다.'
const UNCLEAR = '저장 결과를 확인하지 못했습니다. 출결 기록을 확인한 뒤 다시 시도해 주세요.'
/** "전체 출석" includes members without asking from this many minutes before their start time. */
const EARLY_ARRIVAL = 15
type Entry = ReturnType<typeof entryOf>

/** Records the attendance of one lesson on one day. */
export function useAttendanceTaking(center: string, lesson: string, start: string) {
  const notify = useLatestNotice()
  const { warning } = useNotifications()
  const isDescending = ref(false)
  /** The stored data of each row. */
  const baseline = ref(new Map<string, Entry>())
  /** Changes of a save without a response, by row. They are sent again, as the server may not have them. */
  const unsure = ref(new Map<string, { fields: Set<keyof Entry>; entry: Entry }>())
  /** Rows marked by "전체 출석". The value is true if the same click marked rows with different start times. */
  let atOnce = new Map<string, boolean>()
  /** Each row's status before "전체 출석". Pressing it again restores them. */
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
      atOnce = new Map()
      beforeAll = new Map()
      keep(now)
      writing.reset()
    },
  })
  const { date, rows, search, distinctName } = roster

  const expected = computed(() => rows.value.filter(({ isExpected }) => isExpected))
  /** Rows that aren't expected and, while a time is selected, those without a time. */
  const others = computed(() =>
    rows.value.filter(({ isExpected, slot }) => !isExpected || (!slot && roster.slot.value)),
  )
  const inSlot = computed(() => expected.value.filter(roster.isInSlot))
  const isAllPresent = computed(
    () => inSlot.value.length > 0 && inSlot.value.every(({ status }) => status === '출석'),
  )
  const changed = computed(() => rows.value.filter((row) => row.member_id && editsOf(row).size))
  const ordered = (list: RosterRow[]) => byName(matching(list, search.value), isDescending.value)
  // Undo "전체 출석" for members who aren't expected. If it was pressed early, that is only known once the lesson has loaded.
  watch(roster.record, () => {
    for (const row of rows.value) if (!row.isExpected && atOnce.delete(row.id)) row.status = statusOf(row)
  })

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
    membersToNotify,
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

  /** Returns whether a save would record new arrivals. */
  function hasNewComers() {
    return changed.value.some((row) => isAttending(row.status) && editsOf(row).has('status'))
  }

  function setStatus(row: RosterRow, code: AttendanceCode) {
    row.status = ATTENDANCE_CODES[code] ?? '미선택'
    atOnce.delete(row.id)
  }

  /** Marks all members as present, including those hidden by the search. */
  function toggleAll() {
    if (!inSlot.value.length) return
    const isOn = isAllPresent.value
    const hasSeveralTimes = timesOf(inSlot.value).length > 1
    for (const row of inSlot.value) {
      const { id, status } = row
      row.status = isOn ? (beforeAll.get(id) ?? '미선택') : '출석'
      if (isOn) beforeAll.delete(id)
      else beforeAll.set(id, status)
      if (row.status !== '출석') atOnce.delete(id)
      else if (status !== '출석') atOnce.set(id, hasSeveralTimes)
    }
    notify.info(
      isOn
        ? '출석 선택을 해제했습니다. 저장을 눌러 반영해 주세요.'
        : `${formatCount(inSlot.value.length)}명을 출석으로 선택했습니다. 저장을 눌러 반영해 주세요.`,
    )
  }

  /** Saves the attendance. `saved` receives the members whose guardians can be notified. */
  async function save(saved: (people: MembersToNotify) => unknown) {
    if (!(await mayRecord())) return
    const ids = new Set(changed.value.map(({ id }) => id))
    let sent: RosterRow[] = []
    await writing.run(
      async () => {
        await takeOthersEntries(ids)
        await remindOfMakeups(date.value, noLongerAbsent(), rows.value, distinctName)
        // Copy the rows: changes made before the response still have to be saved.
        sent = rows.value.filter(({ id }) => ids.has(id)).map((row) => ({ ...row }))
        return saveAttendance(center, lesson, date.value, sent.map(changeOf))
      },
      ({ changed_to_present_ids }) => {
        const newly = (changed_to_present_ids ?? []).map(String)
        warnAfterCorrection(
          date.value,
          sent.map((row) => ({ name: distinctName(row), was: statusOf(row), is: row.status })),
        )
        keep(sent)
        notify.success(`저장 완료 (${formatCount(sent.length)}건)`)
        return saved(membersToNotify(newly))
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

  function changeOf(row: RosterRow): AttendanceChange {
    const { reason, ...change } = entryOf(row)
    return row.hidesNote && !editsOf(row).has('reason') ? change : { ...change, reason }
  }

  /**
   * Asks before recorded statuses are changed, and before "전체 출석" includes members whose lesson hasn't begun. Members who have
   * checked in or are excused can keep their status.
   */
  async function mayRecord() {
    const recorded = changed.value.filter((row) => ![row.status, '미선택'].includes(statusOf(row)))
    const taken = recorded.filter(({ status }) => status === '미선택')
    const replaced = recorded.filter(({ id, status }) => status !== '미선택' && atOnce.has(id))
    const early = changed.value.filter(
      (row) => atOnce.get(row.id) && !replaced.includes(row) && beginsAfter(row, date.value, EARLY_ARRIVAL),
    )
    const doubtful = [...replaced, ...early]
    if (!taken.length && !doubtful.length) return true
    const message = [
      ...groupByReason(replaced, statusOf).map((group) => reasonText(group, distinctName)),
      ...(early.length ? [`${withParticle(groupText(early), '은')} 아직 시작 전입니다.`] : []),
      ...(taken.length ? [`${briefNames(taken.map(distinctName))}의 출결 기록은 미선택으로 바뀝니다.`] : []),
    ].join('\n')
    if (!doubtful.length)
      return ask({
        title: `기록된 출결 ${formatCount(taken.length)}건을 지울까요?`,
        message,
        confirmText: '지우고 저장',
        type: 'warning',
      })
    const whom = await askWhomToInclude(ask, changed.value.length - doubtful.length, {
      title: early.length
        ? `${formatCount(doubtful.length)}명도 출석으로 저장할까요?`
        : `이미 기록된 ${formatCount(replaced.length)}명도 출석으로 바꿀까요?`,
      message,
      only: '나머지만 저장',
      all: '모두 출석으로 저장',
      anyway: early.length ? '모두 출석으로 저장' : '바꾸고 저장',
    })
    if (whom === 'fitting') for (const row of doubtful) row.status = statusOf(row)
    if (whom) for (const { id } of doubtful) atOnce.delete(id)
    return !!whom
  }

  /**
   * Merges in what others have recorded since; only edited fields are kept. If a colleague has changed the same status or
   * note, warns once; the next save overwrites it. Members who can't be saved any more are named and removed from `ids`.
   */
  async function takeOthersEntries(ids: Set<string>) {
    const answer = await readBeforeWrite(readAttendanceRoster(center, lesson, date.value), FAILED)
    const now = new Map(rosterRows(answer, date.value, roster.record.value).map((row) => [row.id, row]))
    const gone = rows.value.filter((row) => row.member_id && !now.has(row.id))
    const leftOut = gone
      .filter(({ id }) => ids.delete(id))
      .map((row) => `${distinctName(row)}(명단에서 빠짐)`)
    rows.value = rows.value.filter((row) => !gone.includes(row))
    const surprises: string[] = []
    for (const row of rows.value) {
      const latest = now.get(row.id)
      if (!latest) continue
      const entry = entryOf(latest)
      const edits = editsOf(row)
      const change = edits.has('status') && changeSinceShown(row, latest)
      if (change) {
        leftOut.push(`${distinctName(row)}(${change})`)
        atOnce.delete(row.id)
        edits.delete('status')
        if (!edits.size) ids.delete(row.id)
      }
      const known = [entryOf(row), baseline.value.get(row.id), unsure.value.get(row.id)?.entry]
      const news = (['status', 'reason'] as const)
        .filter((field) => edits.has(field) && !known.some((one) => one?.[field] === entry[field]))
        .map((field) => (field === 'status' ? entry.status : `메모 ‘${entry.reason}’`))
      if (news.length) surprises.push(`${distinctName(row)}(${news.join(', ')})`)
      Object.assign(row, latest, mergeEdits(entry, entryOf(row), edits))
      baseline.value.set(row.id, entry)
    }
    if (leftOut.length) {
      const text = `그사이 변경되어 저장하지 않았습니다: ${briefNames(leftOut)}`
      if (!ids.size) throw new ClientError(text)
      warning(text, { timeout: false })
    }
    if (surprises.length)
      throw new ClientError(
        `그사이 다른 곳에서 출결이 변경되었습니다: ${surprises.join(', ')}. 선택한 상태로 바꾸려면 다시 저장해 주세요.`,
      )
  }

  /**
   * Returns what has changed about a member marked by "전체 출석". It means the list as it was shown: whoever was excused, paused or
   * moved to another time since then may not have come.
   */
  function changeSinceShown(row: RosterRow, latest: RosterRow) {
    if (!atOnce.has(row.id) || latest.status === row.status) return
    if (latest.status !== statusOf(row)) return latest.status
    if (!latest.isExpected || latest.slot !== row.slot) return '일정 변경'
  }

  /** Returns the stored status. */
  function statusOf({ id }: RosterRow) {
    return baseline.value.get(id)?.status ?? ''
  }
  function wasAttending(row: RosterRow) {
    return isAttending(statusOf(row))
  }

  /** Returns the members whose guardians can be notified. There are none on other days than today. */
  function membersToNotify(newly?: string[]) {
    return date.value === todayInSeoul() ? roster.membersToNotify(wasAttending, newly) : NOBODY
  }
}
