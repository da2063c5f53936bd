import type { ResultVisibility } from './api'
import type { PublishedRankExam, RankExam, RankExamEntry, RankExamResult } from './records'

export type RankExamStage = 'prepare' | 'score' | 'results'
export type ResultAction = 'finalize' | 'publish' | 'notify'

/** Returns the stage on which an exam opens. Only administrators prepare exams and process results. */
export function rankExamStage({ state, entries }: RankExam, isAdmin: boolean): RankExamStage {
  if (!isAdmin) return 'score'
  if (state === 'draft') return 'prepare'
  const isScored = entries.length > 0 && entries.every(({ submitted_at }) => submitted_at)
  return state !== 'active' || isScored ? 'results' : 'score'
}

/** Whether families can see the current version of the result. */
export const isPublished = ({ published_at, needs_publish }: RankExamEntry) =>
  !!published_at && !needs_publish

/** Returns the candidates for whom each action is available, limited to the selected ones if there are any. */
export function resultActionGroups(
  entries: RankExamEntry[],
  chosen: readonly (number | string)[] = [],
): Record<ResultAction, RankExamEntry[]> {
  const ids = new Set(chosen.map(String))
  const meant = ids.size ? entries.filter(({ id }) => ids.has(String(id))) : entries
  return {
    finalize: meant.filter(({ submitted_at, finalized_at }) => submitted_at && !finalized_at),
    publish: meant.filter((entry) => entry.finalized_at && !isPublished(entry)),
    notify: meant.filter(isPublished),
  }
}

export function nextResultAction(groups: Record<ResultAction, RankExamEntry[]>) {
  // Administrators can leave out candidates whose grade has changed meanwhile. The others' results don't wait for them.
  const isHeldUp = groups.finalize.every(({ grade_conflict }) => grade_conflict)
  if (isHeldUp && groups.publish.length) return 'publish'
  return (['finalize', 'publish', 'notify'] as const).find((action) => groups[action].length)
}

/** Returns the result of attendance and scores, without an administrator's adjustment. */
export function autoResult({ attendance, progress, calculation }: RankExamEntry): RankExamResult {
  if (attendance !== 'present') return attendance === 'unknown' ? 'pending' : attendance
  return progress === 'hold' ? 'hold' : (calculation.result ?? 'pending')
}

/** Whether an administrator has changed the calculated result. */
export const isAdjusted = (entry: RankExamEntry) => !!entry.finalized_at && entry.result !== autoResult(entry)
/** Whether the result set by an administrator stays after a correction. A change of attendance or progress cancels it. */
export const keepsAdjustment = (
  entry: RankExamEntry,
  { attendance, progress }: Pick<RankExamEntry, 'attendance' | 'progress'>,
) =>
  isAdjusted(entry) &&
  attendance === entry.attendance &&
  (progress === 'hold') === (entry.progress === 'hold')

const EVERYTHING: ResultVisibility = { scores: true, result: true, comments: true }
/** Returns a candidate's result as the family would see it. */
export function guardianResultView(
  exam: Pick<RankExam, 'title' | 'date'>,
  entry: RankExamEntry,
  { scores, result, comments } = EVERYTHING,
): PublishedRankExam {
  return {
    name: entry.member_snapshot.name,
    exam_title: exam.title,
    date: exam.date,
    grade: entry.grade,
    result: result ? entry.result : null,
    rubric: scores ? entry.rubric : null,
    scores: scores ? entry.scores : {},
    calculation: scores ? entry.calculation : {},
    praise: comments ? entry.praise : '',
    improvement: comments ? entry.improvement : '',
  }
}
