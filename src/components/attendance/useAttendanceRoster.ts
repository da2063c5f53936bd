import { computed, onScopeDispose, ref } from 'vue'
import { readAttendanceRoster, type AttendanceNoticeKind, type AttendanceRoster } from '@/api/attendance'
import { useLoad } from '@/composables/useLoad'
import { useNamesakes } from '@/composables/useNamesakes'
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

/** The members of one lesson on one day, as the screens that record something for them share it. */
export function useAttendanceRoster(center: string, lesson: string, options: AttendanceRosterOptions) {
  const { kind, start, failure, hasSlot = () => true, onRows } = options
  const date = ref(start)
  const slot = ref('')
  const search = ref('')
  const rows = ref<RosterRow[]>([])
  /** Of those handed out last: somebody else may have told their guardians meanwhile. */
  const perhapsTold = ref<string[]>([])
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
      const answer = await readAttendanceRoster(center, lesson, day, signal)
      if (signal.aborted) return ''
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
    loading: load.loading,
    loadError: load.error,
    reload: load.reload,
    refresh,
    isInSlot: (row: RosterRow) => !slot.value || row.slot === slot.value,
    keepUntold,
    hasUntold: () => readUntold().length > 0,
    takeUntold,
    perhapsTold,
  }

  function take(now: RosterRow[]) {
    rows.value = now
    onRows(rows.value)
  }

  function show(answer: AttendanceRoster, day: string) {
    take(rosterRows(answer, day))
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
   * Whom a save without an answer may have recorded. They outlast the screen and a reload of the page: people are asked to
   * look at the records before they try again.
   */
  function readUntold(): string[] {
    return JSON.parse(readStored(untoldKey(), () => sessionStorage) ?? '[]')
  }
  function writeUntold(members: string[]) {
    writeStored(untoldKey(), members.length ? JSON.stringify(members) : null, () => sessionStorage)
  }

  /** The next answer won't name them, and nobody was told. */
  function keepUntold(members: readonly string[]) {
    writeUntold([...new Set([...readUntold(), ...members])])
  }

  /** Those of them whom the server has indeed recorded, perhaps by the save that has just `newly` done it; they are handed out once. */
  function takeUntold(isRecorded: (row: RosterRow) => boolean, newly: readonly string[] = []) {
    const kept = readUntold()
    const found = rows.value.filter((row) => kept.includes(row.member_id) && isRecorded(row))
    const recorded = found.map(({ member_id }) => member_id)
    perhapsTold.value = found.filter(({ member_id }) => !newly.includes(member_id)).map(called)
    writeUntold(kept.filter((member) => !recorded.includes(member)))
    return recorded
  }
}
