import { computed, onScopeDispose, reactive, ref, shallowRef } from 'vue'
import { useWrite } from '@/composables/useWrite'
import { isCancelled } from '@/core/errors'
import { createLatestReads } from '@/utils/latestReads'
import { settleInPool } from '@/utils/pool'
import { extensionErrorText } from '../../shared/extensionClient'
import { examBuilderApi as api } from '../api'
import {
  gradeText,
  rebaseEdits,
  toGradeBody,
  withEdit,
  withEdits,
  type GradeEdits,
  type GradeField,
} from '../grading'
import type { ExamParticipant } from '../records'

export type Grading = ReturnType<typeof useGrading>

/**
 * Grades for several participants. After a save they are read anew in the background, so that the next one can be graded at
 * once: what is typed meanwhile stays.
 */
export function useGrading(code: string, exam: string, given: ExamParticipant[]) {
  const rows = shallowRef(given)
  const edits = reactive(new Map<string, GradeEdits>())
  const reason = ref('')
  const hasConflict = ref(false)
  /** Saved here, or perhaps so: their new revision is still to be read. With what was sent while nobody knows. */
  const unread = new Map<string, GradeEdits>()
  /** Their latest state, where a colleague has graded the same otherwise. */
  const contested = new Map<string, ExamParticipant>()
  const reads = createLatestReads()
  onScopeDispose(reads.dispose)
  let isOutdated = false

  const { busy, error, fields, problem, run } = useWrite('점수를 저장하지 못했습니다. 다시 시도해 주세요.', {
    uncertain: '저장되었는지 확인하지 못했습니다. 다시 눌러도 한 번만 저장됩니다.',
  })
  const reading = useWrite('답안을 불러오지 못했습니다. 다시 시도해 주세요.', {
    busy,
    uncertain: '답안을 불러오지 못했습니다. 다시 시도해 주세요.',
    tell: (text) => (error.value = text),
  })

  return {
    rows,
    reason,
    busy,
    error,
    fields,
    hasConflict,
    isDirty: computed(() => edits.size > 0),
    /** Whether the page may show what the server no longer has. */
    isOutdated: () => isOutdated,
    textOf: (row: ExamParticipant, field: GradeField, question?: string) =>
      gradeText(row, edits.get(row.id), field, question),
    type,
    save,
    refresh,
    takeLatest,
  }

  function type(row: ExamParticipant, text: string, field: GradeField, question?: string) {
    setEdits(row.id, withEdit(row, edits.get(row.id), text, field, question))
  }
  function setEdits(id: string, next: GradeEdits) {
    if (Object.keys(next).length) edits.set(id, next)
    else edits.delete(id)
  }

  /** Answers whether everything typed is on the server. */
  async function save() {
    if (hasConflict.value || busy.value) return false
    const signal = reads.start()
    const changed = () => rows.value.filter(({ id }) => edits.has(id))
    const isSaved = await run(async () => {
      await read(
        changed().filter(({ id }) => unread.has(id)),
        signal,
      )
      const participants = changed().map((row) => toGradeBody(row, edits.get(row.id)!))
      if (participants.length)
        await api.actOnParticipants(code, exam, { action: 'grade', participants, reason: reason.value })
    })
    hasConflict.value = problem.value === 'conflict'
    isOutdated = !isSaved && ['conflict', 'uncertain'].includes(problem.value ?? '')
    if (isSaved || problem.value === 'uncertain')
      for (const { id } of changed()) unread.set(id, isSaved ? {} : edits.get(id)!)
    if (!isSaved) return false
    rows.value = rows.value.map((row) => withEdits(row, edits.get(row.id) ?? {}))
    edits.clear()
    return true
  }

  /** Reads all of them, beginning with the one that is graded next. */
  async function refresh(first = '') {
    const at = Math.max(
      0,
      rows.value.findIndex(({ id }) => id === first),
    )
    const signal = reads.start()
    try {
      await read([...rows.value.slice(at), ...rows.value.slice(0, at)], signal)
    } catch (cause) {
      const text = isCancelled(cause) ? '' : await extensionErrorText(cause)
      if (text && !signal.aborted)
        error.value = `점수는 저장했습니다. 답안을 다시 불러오지 못했습니다. ${text}`
    }
  }

  /** After a conflict. `mayDrop` is asked only where a colleague's grade would take the place of one typed here. */
  async function takeLatest(mayDrop: () => boolean | Promise<boolean>) {
    const signal = reads.start()
    if (!(await reading.run(() => read(rows.value, signal)))) return
    if (contested.size && !(await mayDrop())) return
    for (const latest of contested.values()) take(latest.id, latest, true)
    hasConflict.value = false
    error.value = ''
  }

  async function read(wanted: ExamParticipant[], signal: AbortSignal) {
    let hasFailed = false
    const outcomes = await settleInPool(wanted, async ({ id }) => {
      if (signal.aborted || hasFailed) return
      try {
        const { results } = await api.participants(code, exam, { participant: id }, signal)
        if (!signal.aborted) take(id, results[0])
      } catch (cause) {
        hasFailed = true
        throw cause
      }
    })
    const failure = outcomes.find(({ status }) => status === 'rejected')
    if (failure && !signal.aborted) throw (failure as PromiseRejectedResult).reason
  }

  /** A contested one keeps its old revision: the server refuses it until the teacher has decided. */
  function take(id: string, latest: ExamParticipant | undefined, isDecided = false) {
    const before = rows.value.find((row) => row.id === id)
    if (!before) return
    contested.delete(id)
    if (!latest) {
      edits.delete(id)
      rows.value = rows.value.filter((row) => row !== before)
      return
    }
    const kept = rebaseEdits(before, latest, edits.get(id), unread.get(id))
    if (kept.isContested && !isDecided) return void contested.set(id, latest)
    unread.delete(id)
    setEdits(id, kept.edits)
    rows.value = rows.value.map((row) => (row === before ? latest : row))
  }
}
