import { computed, ref } from 'vue'
import { readAttendanceRoster } from '@/api/attendance'
import { useLoad } from '@/composables/useLoad'
import { rosterRows, type RosterRow } from './rosterRows'

interface AttendanceRosterOptions {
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
  const { start, failure, hasSlot = () => true, onRows } = options
  const date = ref(start)
  const slot = ref('')
  const search = ref('')
  const rows = ref<RosterRow[]>([])
  const unconfirmed = new Map<string, Set<string>>()

  const slots = computed(() =>
    [...new Set(rows.value.filter(hasSlot).map((row) => row.slot))].filter((time) => time).toSorted(),
  )
  const load = useLoad({
    key: date,
    read: async (day, signal) => {
      take([])
      const answer = await readAttendanceRoster(center, lesson, day, signal)
      if (signal.aborted) return ''
      take(rosterRows(answer, day))
      if (!slots.value.includes(slot.value)) slot.value = ''
      return typeof answer.lesson === 'string' ? answer.lesson : ''
    },
    failure,
    area: failure,
  })

  return {
    date,
    slot,
    slots,
    search,
    rows,
    title: load.data,
    loading: load.loading,
    loadError: load.error,
    reload: load.reload,
    isInSlot: (row: RosterRow) => !slot.value || row.slot === slot.value,
    keepUntold,
    hasUntold: () => Boolean(unconfirmed.get(date.value)?.size),
    takeUntold,
  }

  function take(now: RosterRow[]) {
    rows.value = now
    onRows(rows.value)
  }

  /** A save without an answer may have recorded them: the next answer won't name them, and nobody was told. */
  function keepUntold(members: readonly string[]) {
    unconfirmed.set(date.value, new Set([...(unconfirmed.get(date.value) ?? []), ...members]))
  }

  /** Those of them whom the server has indeed recorded; they are handed out once. */
  function takeUntold(isRecorded: (row: RosterRow) => boolean) {
    const kept = unconfirmed.get(date.value)
    const recorded = rows.value.filter((row) => kept?.has(row.member_id) && isRecorded(row))
    for (const { member_id } of recorded) kept!.delete(member_id)
    return recorded.map(({ member_id }) => member_id)
  }
}
