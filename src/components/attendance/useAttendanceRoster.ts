import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { readAttendanceRoster, type AttendanceNoticeKind, type AttendanceRoster } from '@/api/attendance'
import { readLesson, type Lesson } from '@/api/lessons'
import { useLoad } from '@/composables/useLoad'
import { useDistinctNames } from '@/composables/useDistinctNames'
import { currentAccount } from '@/core/session/authSession'
import { createLatestReads } from '@/utils/latestReads'
import { readStored, writeStored } from '@/utils/storedText'
import { rosterRows, timesOf, type RosterRow } from './rosterRows'

interface AttendanceRosterOptions {
  /** Whether the screen records arrivals or departures. */
  kind: AttendanceNoticeKind

  /** The first day on screen, "YYYY-MM-DD". */
  start: string
  failure: string
  /** Returns whether a row's start time is offered as a filter. Default: all are. */
  hasSlot?: (row: RosterRow) => boolean
  /** Called when the rows are replaced, also when they are cleared before loading. */
  onRows: () => void
}

/** Members whose guardians can be notified after a save. */
export interface MembersToNotify {
  memberIds: string[]
  /** Members recorded by an earlier save. The user hasn't decided yet whether to notify their guardians. */
  earlier: { id: string; name: string }[]
}
export const NOBODY: MembersToNotify = { memberIds: [], earlier: [] }

/** Loads the members of one lesson on one day. Shared by the screens for arrivals and departures. */
export function useAttendanceRoster(center: string, lesson: string, options: AttendanceRosterOptions) {
  const { kind, start, failure, hasSlot = () => true, onRows } = options
  const date = ref(start)
  const slot = ref('')
  const search = ref('')
  const rows = ref<RosterRow[]>([])
  /** The lesson. Until it has loaded, the server's list of members is shown unchanged. */
  const record = shallowRef<Lesson>()
  let shown: AttendanceRoster = { records: [] }
  const distinctName = useDistinctNames(rows, ({ member_id: id, member_name: name }) => ({ id, name }))
  const untoldKey = () => ['attendance-untold', currentAccount(), center, lesson, kind, date.value].join(':')

  const slots = computed(() => timesOf(rows.value.filter(hasSlot)))
  const load = useLoad({
    key: date,
    read: async (day, signal) => {
      take([])
      if (kind === 'ATTENDANCE') void readRecord(signal)
      const answer = await readAttendanceRoster(center, lesson, day, signal)
      if (signal.aborted) return ''
      show(answer, day)
      // For departures, the lesson is only needed if its members have different start times.
      if (kind === 'LEAVE' && slots.value.length > 1) void readRecord(signal)
      return typeof answer.lesson === 'string' ? answer.lesson : ''
    },
    failure,
    area: failure,
  })
  const refreshes = createLatestReads()
  onScopeDispose(refreshes.dispose)

  return {
    date,
    slot,
    slots,
    search,
    rows,
    /** Returns the member's name, distinguished from others of the same name. */
    distinctName,
    title: load.data,
    record,
    loading: load.loading,
    loadError: load.error,
    reload: load.reload,
    refresh,
    isInSlot: (row: RosterRow) => !slot.value || row.slot === slot.value,
    /** There are several start times: each row shows its own. */
    hasSeveralTimes: computed(() => slots.value.length > 1),
    keepUntold,
    hasUntold: () => readUntold().length > 0,
    membersToNotify,
    decide,
  }

  /**
   * Loads the lesson, then updates the rows' start times and whether the members are expected. What the user has marked stays.
   */
  async function readRecord(signal: AbortSignal) {
    const answer = await readLesson(center, lesson, signal).catch(() => undefined)
    if (!answer) return
    record.value = answer
    const present = new Map(rosterRows(shown, date.value, answer).map((row) => [row.id, row]))
    for (const row of rows.value) {
      const { slot: time, isExpected } = present.get(row.id)!
      Object.assign(row, { slot: time, isExpected })
    }
    // The lesson may have loaded before the list.
    if (rows.value.length) leaveRemovedSlot()
  }

  function take(now: RosterRow[]) {
    rows.value = now
    onRows()
  }

  function show(answer: AttendanceRoster, day: string) {
    shown = answer
    take(rosterRows(answer, day, record.value))
    leaveRemovedSlot()
  }

  /** Shows all times if no row has the selected one any more. */
  function leaveRemovedSlot() {
    if (!slots.value.includes(slot.value)) slot.value = ''
  }

  /**
   * Loads what others have recorded. If that fails, the rows stay as they are. Returns `false` if the user has begun something
   * else meanwhile; the response is ignored then.
   */
  async function refresh(isInUse: () => boolean) {
    const day = date.value
    const signal = refreshes.start()
    const answer = await readAttendanceRoster(center, lesson, day, signal).catch(() => undefined)
    if (signal.aborted || date.value !== day || load.loading.value || isInUse()) return false
    if (answer) show(answer, day)
    return true
  }

  /**
   * Members recorded here whose guardians may not have been notified: the save got no response, or the question about notifying
   * them was closed. They are kept while the browser's tab is open.
   */
  function readUntold(): string[] {
    return JSON.parse(readStored(untoldKey(), () => sessionStorage) ?? '[]')
  }
  function writeUntold(members: string[]) {
    writeStored(untoldKey(), members.length ? JSON.stringify(members) : null, () => sessionStorage)
  }
  function keepUntold(members: readonly string[]) {
    writeUntold([...new Set([...readUntold(), ...members])])
  }

  /**
   * Returns the members whose guardians can be notified: those just recorded, and those of an earlier save that the server has
   * carried out.
   */
  function membersToNotify(
    isRecorded: (row: RosterRow) => boolean,
    newly: readonly string[] = [],
  ): MembersToNotify {
    const kept = readUntold().filter((id) => !newly.includes(id))
    const earlier = rows.value
      .filter((row) => kept.includes(row.member_id) && isRecorded(row))
      .map((row) => ({ id: row.member_id, name: distinctName(row) }))
    keepUntold(newly)
    return { memberIds: [...newly, ...earlier.map(({ id }) => id)], earlier }
  }

  /** Call when the user has decided whether to notify the guardians of these members. */
  function decide({ memberIds }: MembersToNotify) {
    writeUntold(readUntold().filter((id) => !memberIds.includes(id)))
  }
}
