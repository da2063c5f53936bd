import { computed, shallowRef, watch } from 'vue'
import type { PagedListPage } from '@/core/tableTypes'
import { gradeManagementApi as api } from './api'
import { contradicts, hasGradeEntryChanges, mergeGradeEntry, withChanges } from './entryChanges'
import type { GradeEntry, GradeEntryChanges, GradeExam } from './records'
import { hasGradeValues, isAway, withPresentGrades } from './scoreEntry'
import type { EntryList } from './useEntryList'

export type GradeEntries = ReturnType<typeof useGradeEntries>
export interface GradeSnapshot {
  exam: GradeExam
  page: Pick<PagedListPage<GradeEntry>, 'results'>
}

/**
 * The editable entries on one page of an exam. Editing replaces an entry in `rows`; `originals` keeps the server's version. The
 * difference between them is what hasn't been saved.
 */
export function useGradeEntries(code: string, id: string, { base, settings, record, list }: EntryList) {
  const { records } = list
  const exam = shallowRef<GradeExam>()
  const rows = shallowRef<GradeEntry[]>([])
  const originals = shallowRef<Record<string, GradeEntry>>({})
  const loading = computed(() => base.loading.value || records.loading)
  const error = computed(() => base.error.value || records.error)

  // Take the exam and its entries together: new entries may hold scores of a subject that the old exam lacks.
  watch(
    loading,
    (isLoading) => {
      if (isLoading || error.value || !record.value) return
      take({ exam: record.value, page: { results: records.rows } }, () => true)
    },
    { flush: 'sync' },
  )

  /** Updates an entry's grades to the exam's current score limits, if the entry can still be saved. */
  const regrade = (entry: GradeEntry, of = exam.value) =>
    of?.state === 'open' && !of.source_id && entry.can_edit ? withPresentGrades(of, entry) : entry
  const differs = (entry: GradeEntry, from?: GradeEntry) =>
    !!from && entry !== from && hasGradeEntryChanges(from, entry)
  const isChanged = (entry: GradeEntry) => differs(entry, originals.value[entry.id])
  const isTyped = (entry: GradeEntry) => {
    const original = originals.value[entry.id]
    return isChanged(entry) && differs(entry, regrade(original!))
  }
  const changed = computed(() => rows.value.filter(isChanged))
  const typed = computed(() => changed.value.filter(isTyped))

  /** Scores that the user has dismissed because their subject was removed. The server keeps sending them. */
  const leftOut = new Set<string>()
  const isOfExam = (subject: string) => exam.value?.subjects.some((one) => one.id === subject)
  const leftovers = computed(() =>
    rows.value.flatMap((entry) =>
      Object.entries(entry.answers)
        .filter(([subject, score]) => !isOfExam(subject) && (isAway(score) || hasGradeValues(score)))
        .map(([subject, score]) => ({ entry, subject, score })),
    ),
  )

  return {
    settings,
    distinctName: (entry: GradeEntry) => records.distinctName(entry),
    exam,
    rows,
    originals,
    count: computed(() => records.count),
    loading,
    error,
    /** Entries that the next save sends, including those whose grade changed only because the exam has new score limits. */
    changed,
    typed,
    isDirty: computed(() => typed.value.length > 0),
    regrade,
    leftovers,
    load,
    readLatest,
    take,
    settle,
    edit,
    discard,
    leaveOut,
  }

  /** Loads everything again. Unsaved scores are kept. */
  async function load() {
    await Promise.all([base.reload(), records.reload()])
  }

  async function readLatest(): Promise<GradeSnapshot> {
    const [examNow, page] = await Promise.all([api.exam(code, id), api.entries(code, id, list.params())])
    return { exam: examNow, page }
  }

  /**
   * Shows the latest version from the server. Unsaved edits are merged into it for entries that `keeps` accepts. `wasSeen`: the
   * user has seen both versions, so the edits may replace conflicting values.
   */
  function take(latest: GradeSnapshot, keeps: (entry: GradeEntry) => boolean, wasSeen = false) {
    const before = new Map(rows.value.filter(isTyped).map((entry) => [entry.id, entry]))
    const kept = latest.page.results.map((newer) => {
      const [mine, original] = [before.get(newer.id), originals.value[newer.id]]
      if (!mine || !original || !keeps(mine)) return { original: newer, row: newer }
      const base = regrade(original)
      // Keep the old original: the server then refuses the save, and the conflict is shown.
      if (!wasSeen && contradicts(base, mine, newer)) return { original, row: mine }
      return { original: newer, row: mergeGradeEntry(base, mine, newer) }
    })
    // Saving may have moved edited entries to another page. Keep them here, so that their edits aren't lost.
    const known = new Set(kept.map(({ row }) => row.id))
    for (const mine of [...before.values()].filter((entry) => !known.has(entry.id) && keeps(entry)).reverse())
      kept.unshift({ original: originals.value[mine.id]!, row: mine })
    exam.value = latest.exam
    originals.value = Object.fromEntries(kept.map(({ original }) => [original.id, original]))
    rows.value = kept.map(({ row }) => regrade(withoutLeftOut(row)))
  }

  /** Marks the changes as saved. The server's own version comes with the next load. */
  function settle(saved: readonly GradeEntryChanges[]) {
    const stored = saved.flatMap((changes) => {
      const original = originals.value[changes.id]
      return original ? [[changes.id, withChanges(original, changes)]] : []
    })
    originals.value = { ...originals.value, ...Object.fromEntries(stored) }
  }

  function edit(edited: GradeEntry) {
    rows.value = rows.value.map((entry) => (entry.id === edited.id ? edited : entry))
  }

  function discard() {
    rows.value = rows.value.map((entry) => regrade(withoutLeftOut(originals.value[entry.id] ?? entry)))
  }

  function leaveOut() {
    for (const { entry, subject } of leftovers.value) leftOut.add(`${entry.id} ${subject}`)
    rows.value = rows.value.map(withoutLeftOut)
  }

  function withoutLeftOut(entry: GradeEntry): GradeEntry {
    const all = Object.entries(entry.answers)
    const answers = all.filter(([subject]) => isOfExam(subject) || !leftOut.has(`${entry.id} ${subject}`))
    return answers.length === all.length ? entry : { ...entry, answers: Object.fromEntries(answers) }
  }
}
