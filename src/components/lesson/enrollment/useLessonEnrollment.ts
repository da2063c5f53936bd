import { computed, reactive, ref } from 'vue'
import type { LessonKey } from '@/api/lessons'
import { askWhomToInclude } from '@/composables/askWhomToInclude'
import { useDistinctNames } from '@/composables/useDistinctNames'
import { useLoad } from '@/composables/useLoad'
import { useAsk } from '@/core/overlay/ask'
import type { TableRowKey } from '@/core/tableTypes'
import { formatCount } from '@/utils/count'
import { readRoster, timetableOf } from './enrollmentRoster'
import { isLeftBehind, moveAlong, setDays, usedTimes } from './enrollmentRows'

export type LessonEnrollmentState = ReturnType<typeof useLessonEnrollment>

/** Loads and edits the weekdays and times of all members of a lesson. */
export function useLessonEnrollment(center: string, lessonId: LessonKey) {
  const selectedIds = ref<TableRowKey[]>([])
  const { data, loading, error, reload } = useLoad({
    key: lessonId,
    read: async (_lesson, signal) => {
      const roster = await readRoster(center, lessonId, signal)
      // `before` is what edits are compared with.
      return { ...roster, before: timetableOf(roster.rows) }
    },
    failure: '수업과 수강 명단을 불러오지 못했습니다. 다시 시도해 주세요.',
  })
  const ask = useAsk()

  const rows = computed(() => data.value?.rows ?? [])
  const days = computed(() => data.value?.days ?? [])
  const times = computed(() => data.value?.times ?? [])
  return reactive({
    center,
    lessonId,
    data,
    lesson: computed(() => data.value?.lesson),
    days,
    times,
    rows,
    /** Number of members on days or at times that the lesson no longer has. */
    leftBehind: computed(() => rows.value.filter((row) => isLeftBehind(row, days.value, times.value)).length),
    /** Number of members who attend on the lesson's days, including unsaved edits. */
    attending: computed(
      () => rows.value.filter((row) => days.value.some((day) => row.days.includes(day))).length,
    ),
    used: computed(() => usedTimes(rows.value, days.value, times.value)),
    distinctName: useDistinctNames(rows, ({ id, name }) => ({ id, name })),
    loading,
    loadError: error,
    reload,
    selectedIds,
    apply,
    move: (moves: Record<string, string>) => rows.value.forEach((row) => moveAlong(row, moves, days.value)),
  })

  /**
   * Sets the same days and time for all selected members, including those on other pages of the list. Asks first if some of
   * them don't attend the lesson yet. Returns how many lose a previous day; undefined if cancelled.
   */
  async function apply(chosenDays: string[], time: string) {
    const selected = new Set(selectedIds.value.map(String))
    const chosen = rows.value.filter(({ id }) => selected.has(String(id)))
    const attending = chosen.filter(({ days: own }) => own.length)
    const isMixed = attending.length > 0 && attending.length < chosen.length
    const whom = isMixed
      ? await askWhomToInclude(ask, attending.length, {
          title: '수강하지 않는 사람도 등록할까요?',
          message: `선택한 ${formatCount(chosen.length)}명 중 ${formatCount(chosen.length - attending.length)}명은 아직 이 수업을 듣지 않습니다. 수강 중인 ${formatCount(attending.length)}명도 고른 요일과 시간으로 바뀝니다.`,
          only: `수강 중인 ${formatCount(attending.length)}명만 적용`,
          all: '모두 등록',
        })
      : 'all'
    if (!whom) return undefined
    const isDropped = (day: string) => days.value.includes(day) && !chosenDays.includes(day)
    const meant = whom === 'all' ? chosen : attending
    const dropped = meant.filter((row) => row.days.some(isDropped)).length
    for (const row of meant) setDays(row, chosenDays, time, days.value)
    return dropped
  }
}
