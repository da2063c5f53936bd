import { computed, reactive, ref, watch } from 'vue'
import { readAttendanceRoster, saveAttendance, type AttendanceChange } from '@/api/attendance'
import { canBeMadeUp, isAttending } from '@/api/attendanceStates'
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
  matching,
  rosterRows,
  timesOf,
  type Entry,
  type RosterRow,
} from './rosterRows'
import { createMakeupReminder } from './makeupReminder'
import { NOBODY, useAttendanceRoster, type MembersToNotify } from './useAttendanceRoster'
import { warnAfterCorrection } from './wrongNotice'

const FAILED = '저장하지 못했습니다.'
const UNCLEAR = '저장 결과를 확인하지 못했습니다. 출결 기록을 확인한 뒤 다시 시도해 주세요.'
/** "전체 출석" includes members without asking from this many minutes before their start time. */
const EARLY_ARRIVAL = 15
const wasAttending = ({ stored }: RosterRow) => isAttending(stored.status)

/** Records the attendance of one lesson on one day. */
export function useAttendanceTaking(center: string, lesson: string, start: string) {
  const notify = useLatestNotice()
  const { warning } = useNotifications()
  const isDescending = ref(false)
  const ask = useAsk()
  const remindOfMakeups = createMakeupReminder(center, lesson)

  const writing = useWrite(FAILED, { uncertain: UNCLEAR, owner: () => roster.date.value })
  const roster = useAttendanceRoster(center, lesson, {
    kind: 'ATTENDANCE',
    start,
    failure: '출석 정보를 불러오지 못했습니다.',
    hasSlot: ({ isExpected }) => isExpected,
    onRows: writing.reset,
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
    for (const row of rows.value) if (!row.isExpected && row.markedWith) mark(row, row.stored.status)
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

  /** Returns the fields to save. */
  function editsOf(row: RosterRow) {
    return new Set([...(row.unanswered?.edits ?? []), ...editedFields(entryOf(row), row.stored)])
  }

  /** Returns whether a save would record new arrivals. */
  function hasNewComers() {
    return changed.value.some((row) => isAttending(row.status) && editsOf(row).has('status'))
  }

  function setStatus(row: RosterRow, code: AttendanceCode) {
    mark(row, ATTENDANCE_CODES[code] ?? '미선택')
  }
  function mark(row: RosterRow, status: string, markedWith?: RosterRow['markedWith']) {
    Object.assign(row, { status, markedWith })
  }

  /** Marks all members as present, including those hidden by the search. */
  function toggleAll() {
    if (!inSlot.value.length) return
    const isOn = isAllPresent.value
    const markedWith = timesOf(inSlot.value).length > 1 ? 'otherTimes' : 'sameTime'
    for (const row of inSlot.value) {
      const before = row.status
      const status = isOn ? (row.beforeAll ?? '미선택') : '출석'
      // Rows that were present already don't count as marked by this click.
      if (status !== before) mark(row, status, isOn ? undefined : markedWith)
      row.beforeAll = isOn ? undefined : before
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
    let sent: { row: RosterRow; entry: Entry }[] = []
    await writing.run(
      async () => {
        const toSave = await takeOthersEntries()
        await remindOfMakeups(date.value, noLongerAbsent(), rows.value, distinctName)
        // Copy the entries: changes made before the response still have to be saved.
        sent = toSave.map((row) => ({ row, entry: entryOf(row) }))
        return saveAttendance(center, lesson, date.value, toSave.map(changeOf))
      },
      ({ changed_to_present_ids }) => {
        const newly = (changed_to_present_ids ?? []).map(String)
        warnAfterCorrection(
          date.value,
          sent.map(({ row, entry }) => ({
            name: distinctName(row),
            was: row.stored.status,
            is: entry.status,
          })),
        )
        for (const { row, entry } of sent) row.stored = entry
        // All rows: those that were left out have nothing to send again, either.
        for (const row of rows.value) row.unanswered = undefined
        notify.success(`저장 완료 (${formatCount(sent.length)}건)`)
        return saved(membersToNotify(newly))
      },
    )
    if (writing.problem.value !== 'uncertain') return
    for (const { row, entry } of sent) row.unanswered = { entry, edits: editsOf({ ...row, ...entry }) }
    const newlyAttending = sent.filter(({ row, entry }) => isAttending(entry.status) && !wasAttending(row))
    roster.keepUntold(newlyAttending.map(({ row }) => row.member_id))
  }

  function noLongerAbsent() {
    return changed.value.filter(({ status, stored }) => !canBeMadeUp(status) && canBeMadeUp(stored.status))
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
    const recorded = changed.value.filter(({ status, stored }) => ![status, '미선택'].includes(stored.status))
    const taken = recorded.filter(({ status }) => status === '미선택')
    const replaced = recorded.filter(({ markedWith }) => markedWith)
    const early = changed.value.filter(
      (row) =>
        row.markedWith === 'otherTimes' &&
        !replaced.includes(row) &&
        beginsAfter(row, date.value, EARLY_ARRIVAL),
    )
    const doubtful = [...replaced, ...early]
    if (!taken.length && !doubtful.length) return true
    const message = [
      ...groupByReason(replaced, ({ stored }) => stored.status).map((group) =>
        reasonText(group, distinctName),
      ),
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
    if (whom === 'fitting') for (const row of doubtful) mark(row, row.stored.status)
    if (whom === 'all') {
      for (const row of replaced) row.markedWith = undefined
      // Don't ask again about this group, but still leave out whoever has been excused meanwhile.
      for (const row of early) row.markedWith = 'sameTime'
    }
    return !!whom
  }

  /**
   * Merges in what others have recorded since; only edited fields are kept. If a colleague has changed the same status or
   * note, warns once; the next save overwrites it. Returns the rows to save; names the members who can't be saved any more.
   */
  async function takeOthersEntries() {
    const toSave = new Set(changed.value)
    const answer = await readBeforeWrite(readAttendanceRoster(center, lesson, date.value), FAILED)
    const now = new Map(rosterRows(answer, date.value, roster.record.value).map((row) => [row.id, row]))
    const gone = rows.value.filter((row) => row.member_id && !now.has(row.id))
    const leftOut = gone
      .filter((row) => toSave.delete(row))
      .map((row) => `${distinctName(row)}(명단에서 빠짐)`)
    rows.value = rows.value.filter((row) => !gone.includes(row))
    const surprises: string[] = []
    for (const row of rows.value) {
      const latest = now.get(row.id)
      if (!latest) continue
      const entry = latest.stored
      const edits = editsOf(row)
      const change = edits.has('status') && changeSinceShown(row, latest)
      if (change) {
        leftOut.push(`${distinctName(row)}(${change})`)
        row.markedWith = row.unanswered = undefined
        edits.delete('status')
        if (!edits.size) toSave.delete(row)
      }
      const known = [entryOf(row), row.stored, row.unanswered?.entry]
      const news = (['status', 'reason'] as const)
        .filter((field) => edits.has(field) && !known.some((one) => one?.[field] === entry[field]))
        .map((field) => (field === 'status' ? entry.status : `메모 ‘${entry.reason}’`))
      if (news.length) surprises.push(`${distinctName(row)}(${news.join(', ')})`)
      Object.assign(row, latest, mergeEdits(entry, entryOf(row), edits))
    }
    if (leftOut.length) {
      const text = `그사이 변경되어 저장하지 않았습니다: ${briefNames(leftOut)}`
      if (!toSave.size) throw new ClientError(text)
      warning(text, { timeout: false })
    }
    if (surprises.length)
      throw new ClientError(
        `그사이 다른 곳에서 출결이 변경되었습니다: ${surprises.join(', ')}. 선택한 상태로 바꾸려면 다시 저장해 주세요.`,
      )
    return [...toSave]
  }

  /**
   * Returns what has changed about a member marked by "전체 출석". It means the list as it was shown: whoever was excused, paused or
   * moved to another time since then may not have come.
   */
  function changeSinceShown(row: RosterRow, latest: RosterRow) {
    if (!row.markedWith || latest.status === row.status) return
    if (latest.status !== row.stored.status) return latest.status
    if (!latest.isExpected || latest.slot !== row.slot) return '일정 변경'
  }

  /** Returns the members whose guardians can be notified. There are none on other days than today. */
  function membersToNotify(newly?: string[]) {
    return date.value === todayInSeoul() ? roster.membersToNotify(wasAttending, newly) : NOBODY
  }
}
