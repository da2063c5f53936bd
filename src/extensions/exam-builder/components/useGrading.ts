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
 * Logic of grading several participants. After a save they are reloaded in the background, so that the next
 * one can be graded immediately. Typed text is kept.
 */
export function useGrading(code: string, exam: string, given: ExamParticipant[]) {
  const rows = shallowRef(given)
  const edits = reactive(new Map<string, GradeEdits>())
  const reason = ref('')
  const hasConflict = ref(false)
  /**
   * Participants to load again after a save, by id. The values are the grades that were sent, if there was no
   * response.
   */
  const unread = new Map<string, GradeEdits>()
  /** The latest versions of participants for whom a colleague has saved other grades than the user has typed. */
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
    /** Whether the page may show outdated data. */
    isOutdated: () => isOutdated,
    textOf: (row: ExamParticipant, field: GradeField, question?: string) =>
      gradeText(row, edits.get(row.id), field, question),
    type,
    save,
    refresh,
    takeLatest,
  }

  function type(row: ExamParticipant, text: string, field: GradeField, question?: string) {
    setEdits(row.id, withEdit(row, edits.get(row.id), text, field, question, unread.get(row.id)))
  }
  function setEdits(id: string, next: GradeEdits) {
    if (Object.keys(next).length) edits.set(id, next)
    else edits.delete(id)
  }

  /** Saves all edits. Returns `false` if that failed. */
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
    // Keep the flag after an attempt without a response: a later refusal doesn't tell whether that attempt was saved.
    isOutdated = !isSaved && (isOutdated || ['conflict', 'uncertain'].includes(problem.value ?? ''))
    if (isSaved || problem.value === 'uncertain')
      for (const { id } of changed()) unread.set(id, isSaved ? {} : edits.get(id)!)
    if (!isSaved) return false
    rows.value = rows.value.map((row) => withEdits(row, edits.get(row.id) ?? {}))
    edits.clear()
    return true
  }

  /** Reloads all participants, starting with the next one to grade. */
  async function refresh(next = '') {
    const signal = reads.start()
    try {
      await read(
        rows.value.filter(({ id }) => id === next),
        signal,
      )
      await read(
        rows.value.filter(({ id }) => id !== next),
        signal,
      )
    } catch (cause) {
      const text = isCancelled(cause) ? '' : await extensionErrorText(cause)
      if (text && !signal.aborted)
        error.value = `점수는 저장했습니다. 답안을 다시 불러오지 못했습니다. ${text}`
    }
  }

  /** Reloads after a conflict. `mayDrop` is called only if a colleague's grade would replace a typed one. */
  async function takeLatest(mayDrop: () => boolean | Promise<boolean>) {
    const signal = reads.start()
    if (!(await reading.run(() => read(rows.value, signal)))) return
    if (contested.size && !(await mayDrop())) return
    take(new Map(contested), true)
    hasConflict.value = false
    error.value = ''
  }

  /** Loads participants. Those that have loaded are used even if others fail. */
  async function read(wanted: ExamParticipant[], signal: AbortSignal) {
    const latest = new Map<string, ExamParticipant | undefined>()
    let hasFailed = false
    const outcomes = await settleInPool(wanted, async ({ id }) => {
      if (signal.aborted || hasFailed) return
      try {
        latest.set(id, (await api.participants(code, exam, { participant: id }, signal)).results[0])
      } catch (cause) {
        hasFailed = true
        throw cause
      }
    })
    if (signal.aborted) return
    take(latest)
    const failure = outcomes.find(({ status }) => status === 'rejected')
    if (failure) throw (failure as PromiseRejectedResult).reason
  }

  /** Replaces participants by their loaded versions, and removes those that the server has deleted. */
  function take(latest: Map<string, ExamParticipant | undefined>, isDecided = false) {
    rows.value = rows.value.flatMap((row) => {
      if (!latest.has(row.id)) return [row]
      const found = latest.get(row.id)
      contested.delete(row.id)
      if (!found) edits.delete(row.id)
      return found ? [merge(row, found, isDecided)] : []
    })
  }

  /**
   * Merges the edits with the latest version. If a colleague has changed the same value, the old revision is
   * kept, so that the server refuses to save until the user has decided.
   */
  function merge(before: ExamParticipant, latest: ExamParticipant, isDecided: boolean) {
    const { id } = latest
    const kept = rebaseEdits(before, latest, edits.get(id), unread.get(id))
    if (kept.isContested && !isDecided) {
      contested.set(id, latest)
      return before
    }
    unread.delete(id)
    setEdits(id, kept.edits)
    return latest
  }
}
