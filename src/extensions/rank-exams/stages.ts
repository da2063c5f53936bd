import type { ResultVisibility } from './api'
import type { PublishedRankExam, RankExam, RankExamEntry, RankExamResult } from './records'

export type RankExamStage = 'prepare' | 'score' | 'results'
export type ResultAction = 'finalize' | 'publish' | 'notify'

/** Where an exam stands when it is opened. Only administrators have something to prepare, and results to deal with. */
export function rankExamStage({ state, entries }: RankExam, isAdmin: boolean): RankExamStage {
  if (!isAdmin) return 'score'
  if (state === 'draft') return 'prepare'
  const isScored = entries.length > 0 && entries.every(({ submitted_at }) => submitted_at)
  return state !== 'active' || isScored ? 'results' : 'score'
}

/** Families read the result as it stands. */
export const isPublished = ({ published_at, needs_publish }: RankExamEntry) =>
  !!published_at && !needs_publish

/** Whose result can be finalized, published or told of: of the chosen ones, if there are any. */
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

export const nextResultAction = (groups: Record<ResultAction, RankExamEntry[]>) =>
  (['finalize', 'publish', 'notify'] as const).find((action) => groups[action].length)

/** What follows from attendance and scores, before an administrator adjusts it. */
export function autoResult({ attendance, progress, calculation }: RankExamEntry): RankExamResult {
  if (attendance !== 'present') return attendance === 'unknown' ? 'pending' : attendance
  return progress === 'hold' ? 'hold' : (calculation.result ?? 'pending')
}

/** An administrator has decided otherwise than the scores. */
export const isAdjusted = (entry: RankExamEntry) => !!entry.finalized_at && entry.result !== autoResult(entry)
/** Corrected scores leave such a decision as it is; another attendance or progress takes it back. */
export const keepsAdjustment = (
  entry: RankExamEntry,
  { attendance, progress }: Pick<RankExamEntry, 'attendance' | 'progress'>,
) =>
  isAdjusted(entry) &&
  attendance === entry.attendance &&
  (progress === 'hold') === (entry.progress === 'hold')

const EVERYTHING: ResultVisibility = { scores: true, result: true, comments: true }
/** A candidate's result as a family would read it. */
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
