import { computed, reactive, ref, toValue, type MaybeRefOrGetter } from 'vue'
import { briefNames } from '@/utils/briefNames'
import { groupByReason, reasonText } from '@/utils/rowsByReason'
import type { Person } from '@/utils/namesakes'
import { useDistinctNames } from './useDistinctNames'

interface ChosenOptions<Row> {
  /** All selected rows, including those on other pages and of earlier searches. */
  rows: MaybeRefOrGetter<readonly Row[]>
  /**
   * Returns the person of a row, as for `useDistinctNames`. If the rows aren't people, return `id`, `name` and an
   * empty `number`.
   */
  toPerson: (row: Row) => Person
  /** Returns the row's key, if one person can have several rows. */
  keyOf?: (row: Row) => unknown
  /** Rows on screen; the others are named first. Leave it out to name all rows together with their count. */
  shown?: MaybeRefOrGetter<readonly Row[]>
  /** Returns a state that the action doesn't fit, such as "이용종료". These rows are left out unless the user includes them. */
  warningFor?: (row: Row) => string | false | undefined
  /** Returns a reason why the action is impossible for a row, such as "이미 납부". These rows are always left out. */
  blockedFor?: (row: Row) => string | false | undefined
  unit?: string
}
export type BulkTargets<Row = any> = ReturnType<typeof useBulkTargets<Row>>

/**
 * Determines the rows that a bulk action applies to (`targets`). `ChosenRows` shows them in the confirmation dialog. In a list's
 * bulk dialog, `TableBulkActionModal` does both.
 */
export function useBulkTargets<Row>(options: ChosenOptions<Row>) {
  const { toPerson, warningFor = () => '', blockedFor = () => '', unit = '명' } = options
  const keyOf = options.keyOf ?? ((row: Row) => toPerson(row).id)
  const rows = computed(() => toValue(options.rows))
  const shown = computed(() => toValue(options.shown))
  const distinctName = useDistinctNames(() => [...new Set([...rows.value, ...(shown.value ?? [])])], toPerson)

  const includesWarned = ref(false)
  const blockedRows = computed(() => groupByReason(rows.value, blockedFor))
  const possible = computed(() => rows.value.filter((row) => !blockedFor(row)))
  const warnings = computed(() => groupByReason(possible.value, warningFor))
  const targets = computed(() =>
    includesWarned.value ? possible.value : possible.value.filter((row) => !warningFor(row)),
  )
  const hidden = computed(() => {
    if (!shown.value) return []
    const keys = new Set(shown.value.map((row) => String(keyOf(row))))
    return targets.value.filter((row) => !keys.has(String(keyOf(row))))
  })

  return reactive({
    unit,
    distinctName,
    /** Rows that the action applies to. */
    targets,
    /** Whether rows that the action doesn't fit are included. */
    includesWarned,
    warningCount: computed(() => countOf(warnings.value)),
    blockedCount: computed(() => countOf(blockedRows.value)),
    /** Joined reasons, such as "이용종료·일시중지". */
    warningStates: computed(() => warnings.value.map(({ why }) => why).join('·')),
    warnings: computed(() => warnings.value.map((group) => reasonText(group, distinctName, unit))),
    blocked: computed(() => blockedRows.value.map((group) => reasonText(group, distinctName, unit))),
    /** Names of the rows, beginning with those that aren't on screen. */
    lines: computed(() => {
      const unseen = new Set(hidden.value)
      const count = `${targets.value.length}${unit}: `
      if (!unseen.size)
        return targets.value.length ? [(shown.value ? '' : count) + namesOf(targets.value)] : []
      const seen = targets.value.filter((row) => !unseen.has(row))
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
    return briefNames(those.map(distinctName), unit)
  }
}
