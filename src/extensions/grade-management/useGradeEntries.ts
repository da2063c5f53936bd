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
 * The scores as they are typed, over one page of an exam's entries. An entry that is edited gives way to a new object; the
 * server's stays beside it, and what differs between the two is what hasn't been saved.
 */
export function useGradeEntries(code: string, id: string, { base, settings, record, list }: EntryList) {
  const { records } = list
  const exam = shallowRef<GradeExam>()
  const rows = shallowRef<GradeEntry[]>([])
  const originals = shallowRef<Record<string, GradeEntry>>({})
  const loading = computed(() => base.loading.value || records.loading)
  const error = computed(() => base.error.value || records.error)

  // Both together: an answer of a new subject means nothing to the older exam.
  watch(
    loading,
    (isLoading) => {
      if (isLoading || error.value || !record.value) return
      take({ exam: record.value, page: { results: records.rows } }, () => true)
    },
    { flush: 'sync' },
  )

  /** By the present bands, where the grades can still be saved. */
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

  /** Answers of removed subjects that were left out: the server still has them, and sends them with every page. */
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
    called: (entry: GradeEntry) => records.called(entry),
    exam,
    rows,
    originals,
    count: computed(() => records.count),
    loading,
    error,
    /** What the next save takes along: also grades that follow changed bands, though nobody has typed anything. */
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

  /** Reads everything anew. What was typed stays. */
  async function load() {
    await Promise.all([base.reload(), records.reload()])
  }

  async function readLatest(): Promise<GradeSnapshot> {
    const [examNow, page] = await Promise.all([api.exam(code, id), api.entries(code, id, list.params())])
    return { exam: examNow, page }
  }

  /** `wasSeen`: edits may be laid over what contradicts them, because both were shown. */
  function take(latest: GradeSnapshot, keeps: (entry: GradeEntry) => boolean, wasSeen = false) {
    const before = new Map(rows.value.filter(isTyped).map((entry) => [entry.id, entry]))
    const kept = latest.page.results.map((newer) => {
      const [mine, original] = [before.get(newer.id), originals.value[newer.id]]
      if (!mine || !original || !keeps(mine)) return { original: newer, row: newer }
      const base = regrade(original)
      // Saved like this, it is refused, and both are shown side by side.
      if (!wasSeen && contradicts(base, mine, newer)) return { original, row: mine }
      return { original: newer, row: mergeGradeEntry(base, mine, newer) }
    })
    // What was saved may have moved the others to the page before: nothing that was typed goes with them.
    const known = new Set(kept.map(({ row }) => row.id))
    for (const mine of [...before.values()].filter((entry) => !known.has(entry.id) && keeps(entry)).reverse())
      kept.unshift({ original: originals.value[mine.id]!, row: mine })
    exam.value = latest.exam
    originals.value = Object.fromEntries(kept.map(({ original }) => [original.id, original]))
    rows.value = kept.map(({ row }) => regrade(withoutLeftOut(row)))
  }

  /** These were saved. What the server made of them comes with the next reading. */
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
