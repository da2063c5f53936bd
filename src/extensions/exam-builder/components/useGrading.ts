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
    setEdits(row.id, withEdit(row, edits.get(row.id), text, field, question, unread.get(row.id)))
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
    // A later refusal doesn't tell what became of the earlier attempt.
    isOutdated = !isSaved && (isOutdated || ['conflict', 'uncertain'].includes(problem.value ?? ''))
    if (isSaved || problem.value === 'uncertain')
      for (const { id } of changed()) unread.set(id, isSaved ? {} : edits.get(id)!)
    if (!isSaved) return false
    rows.value = rows.value.map((row) => withEdits(row, edits.get(row.id) ?? {}))
    edits.clear()
    return true
  }

  /** Reads all of them anew, beginning with the one that is graded next. */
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

  /** After a conflict. `mayDrop` is asked only where a colleague's grade would take the place of one typed here. */
  async function takeLatest(mayDrop: () => boolean | Promise<boolean>) {
    const signal = reads.start()
    if (!(await reading.run(() => read(rows.value, signal)))) return
    if (contested.size && !(await mayDrop())) return
    take(new Map(contested), true)
    hasConflict.value = false
    error.value = ''
  }

  /** What has come by then counts, also when the others don't come. */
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

  /** Whoever is gone from the server leaves the dialog. */
  function take(latest: Map<string, ExamParticipant | undefined>, isDecided = false) {
    rows.value = rows.value.flatMap((row) => {
      if (!latest.has(row.id)) return [row]
      const found = latest.get(row.id)
      contested.delete(row.id)
      if (!found) edits.delete(row.id)
      return found ? [merge(row, found, isDecided)] : []
    })
  }

  /** A contested one keeps its old revision: the server refuses it until the teacher has decided. */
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
