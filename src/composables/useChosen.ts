import { computed, reactive, ref, toValue, type MaybeRefOrGetter } from 'vue'
import { briefNames } from '@/utils/briefNames'
import { misfitsAmong, misfitText } from '@/utils/misfits'
import type { Person } from '@/utils/namesakes'
import { useNamesakes } from './useNamesakes'

interface ChosenOptions<Row> {
  /** All that were chosen, also those of other pages and searches. */
  rows: MaybeRefOrGetter<readonly Row[]>
  /** As for `useNamesakes`. What is no person has an `id`, a `name` and an empty `number`. */
  whoIs: (row: Row) => Person
  /** Tells the rows apart, where several are about one person. */
  keyOf?: (row: Row) => unknown
  /** Those on screen: the others are named first. Without it all are, and the dialog doesn't say their number itself. */
  shown?: MaybeRefOrGetter<readonly Row[]>
  /** A row's state that the action doesn't fit, such as "이용종료": left out unless people want otherwise. */
  misfit?: (row: Row) => string | false | undefined
  /** The same, whatever people want: "이미 납부". */
  barred?: (row: Row) => string | false | undefined
  unit?: string
}
export type Chosen<Row = any> = ReturnType<typeof useChosen<Row>>

/**
 * Whom an action on several rows concerns: `ChosenRows` says it in the dialog that asks, and the action goes to `meant`. In a list's
 * bulk dialog `TableBulkActionModal` does both.
 */
export function useChosen<Row>(options: ChosenOptions<Row>) {
  const { whoIs, misfit = () => '', barred = () => '', unit = '명' } = options
  const keyOf = options.keyOf ?? ((row: Row) => whoIs(row).id)
  const rows = computed(() => toValue(options.rows))
  const shown = computed(() => toValue(options.shown))
  const called = useNamesakes(() => [...new Set([...rows.value, ...(shown.value ?? [])])], whoIs)

  const isWithMisfits = ref(false)
  const barredRows = computed(() => misfitsAmong(rows.value, barred))
  const possible = computed(() => rows.value.filter((row) => !barred(row)))
  const misfits = computed(() => misfitsAmong(possible.value, misfit))
  const meant = computed(() =>
    isWithMisfits.value ? possible.value : possible.value.filter((row) => !misfit(row)),
  )
  const hidden = computed(() => {
    if (!shown.value) return []
    const keys = new Set(shown.value.map((row) => String(keyOf(row))))
    return meant.value.filter((row) => !keys.has(String(keyOf(row))))
  })

  return reactive({
    unit,
    called,
    /** Whom it goes to. */
    meant,
    /** Whether it goes to those, too, whom it doesn't fit. */
    isWithMisfits,
    misfitCount: computed(() => countOf(misfits.value)),
    barredCount: computed(() => countOf(barredRows.value)),
    /** "이용종료·일시중지" */
    misfitStates: computed(() => misfits.value.map(({ why }) => why).join('·')),
    misfits: computed(() => misfits.value.map((group) => misfitText(group, called, unit))),
    barred: computed(() => barredRows.value.map((group) => misfitText(group, called, unit))),
    /** Who they are, those that nobody sees first. */
    lines: computed(() => {
      const unseen = new Set(hidden.value)
      const count = `${meant.value.length}${unit}: `
      if (!unseen.size) return meant.value.length ? [(shown.value ? '' : count) + namesOf(meant.value)] : []
      const seen = meant.value.filter((row) => !unseen.has(row))
      return [
        `화면에 없는 ${unseen.size}${unit}: ${namesOf(hidden.value)}`,
        ...(seen.length ? [`화면에 있는 ${seen.length}${unit}: ${namesOf(seen)}`] : []),
      ]
    }),
  })

  function countOf(groups: { rows: Row[] }[]) {
    return groups.reduce((sum, group) => sum + group.rows.length, 0)
  }

  function namesOf(those: readonly Row[]) {
    return briefNames(those.map(called), unit)
  }
}
