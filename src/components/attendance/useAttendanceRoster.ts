import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { readAttendanceRoster, type AttendanceNoticeKind, type AttendanceRoster } from '@/api/attendance'
import { readLesson, type Lesson } from '@/api/lessons'
import { useLoad } from '@/composables/useLoad'
import { useNamesakes } from '@/composables/useNamesakes'
import { readIfPossible } from '@/core/readIfPossible'
import { useUserStore } from '@/core/session/userStore'
import { createLatestReads } from '@/utils/latestReads'
import { readStored, writeStored } from '@/utils/storedText'
import { rosterRows, type RosterRow } from './rosterRows'

interface AttendanceRosterOptions {
  /** What the screen records. */
  kind: AttendanceNoticeKind

  /** The first day on screen, "YYYY-MM-DD". */
  start: string
  failure: string
  /** Whose time slots can be chosen; everybody's without it. */
  hasSlot?: (row: RosterRow) => boolean
  /** The rows of a day have come, or are about to come anew. */
  onRows: (rows: RosterRow[]) => void
}

/** Guardians to ask about after a save. */
export interface ToTell {
  memberIds: string[]
  /** Those of them who were recorded by an earlier save, and about whom nobody has decided since. */
  earlier: { id: string; name: string }[]
}
export const NOBODY: ToTell = { memberIds: [], earlier: [] }

/** The members of one lesson on one day, as the screens that record something for them share it. */
export function useAttendanceRoster(center: string, lesson: string, options: AttendanceRosterOptions) {
  const { kind, start, failure, hasSlot = () => true, onRows } = options
  const date = ref(start)
  const slot = ref('')
  const search = ref('')
  const rows = ref<RosterRow[]>([])
  /** Undefined if it can't be loaded: the server's list then counts as it is. */
  const record = shallowRef<Lesson>()
  const called = useNamesakes(rows, ({ member_id: id, member_name: name }) => ({ id, name }))
  const user = useUserStore()
  const untoldKey = () => ['attendance-untold', user.userInfo?.id, center, lesson, kind, date.value].join(':')

  const slots = computed(() =>
    [...new Set(rows.value.filter(hasSlot).map((row) => row.slot))].filter((time) => time).toSorted(),
  )
  const load = useLoad({
    key: date,
    read: async (day, signal) => {
      take([])
      // Departures need it only to leave out hours that are gone.
      const reading = kind === 'ATTENDANCE' && readRecord()
      const answer = await readAttendanceRoster(center, lesson, day, signal)
      const hours = new Set(rosterRows(answer, day).map((row) => row.slot))
      const present = await (reading || (hours.size > 1 ? readRecord() : undefined))
      if (signal.aborted) return ''
      record.value = present
      show(answer, day)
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
    /** How a child is told from the others. */
    called,
    title: load.data,
    record,
    loading: load.loading,
    loadError: load.error,
    reload: load.reload,
    refresh,
    isInSlot: (row: RosterRow) => !slot.value || row.slot === slot.value,
    /** There are several groups: each row shows its hour. */
    hasGroups: computed(() => slots.value.length > 1),
    keepUntold,
    hasUntold: () => readUntold().length > 0,
    toTell,
    decide,
  }

  function readRecord() {
    return readIfPossible((signal) => readLesson(center, lesson, signal))
  }

  function take(now: RosterRow[]) {
    rows.value = now
    onRows(rows.value)
  }

  function show(answer: AttendanceRoster, day: string) {
    take(rosterRows(answer, day, record.value))
    if (!slots.value.includes(slot.value)) slot.value = ''
  }

  /**
   * Takes in what others have recorded meanwhile, while the rows stay on screen; without an answer they are left as they are.
   * Answers whether nothing else was begun meanwhile.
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
   * Members recorded here whose guardians may not have been told: the save got no response, or its question was closed without an
   * answer. They are kept while the browser's tab is open.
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

  /** Those just recorded, and earlier ones whom the server has indeed recorded. */
  function toTell(isRecorded: (row: RosterRow) => boolean, newly: readonly string[] = []): ToTell {
    const kept = readUntold().filter((id) => !newly.includes(id))
    const earlier = rows.value
      .filter((row) => kept.includes(row.member_id) && isRecorded(row))
      .map((row) => ({ id: row.member_id, name: called(row) }))
    keepUntold(newly)
    return { memberIds: [...newly, ...earlier.map(({ id }) => id)], earlier }
  }

  /** The question about them was answered. */
  function decide({ memberIds }: ToTell) {
    writeUntold(readUntold().filter((id) => !memberIds.includes(id)))
  }
}
