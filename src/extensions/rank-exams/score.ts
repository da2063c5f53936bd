import { copyOf } from '@/utils/copyOf'
import { isSavedAs } from '@/utils/isSavedAs'
import { mergeRecord, type MergeRules } from '@/utils/mergeRecord'
import type { ScoreBody } from './api'
import type { RankExamEntry, RankExamScores } from './records'

export type ScoreForm = Omit<ScoreBody, 'action' | 'submit'>

export const scoreForm = (entry: RankExamEntry): ScoreForm => ({
  revision: entry.revision,
  attendance: entry.attendance,
  progress: entry.progress === 'hold' ? 'hold' : 'scoring',
  scores: copyOf(entry.scores),
  praise: entry.praise,
  improvement: entry.improvement,
  reason: entry.reason,
  // Omitted for users who can't see the note: an empty one would delete it.
  ...(entry.internal_note !== undefined && { internal_note: entry.internal_note ?? '' }),
  correction_reason: '',
  keep_current_grade: entry.grade_conflict,
})

/** Returns the scores with one changed. An emptied score is removed. */
export function withScore(scores: RankExamScores, item: string, value: unknown): RankExamScores {
  if (value !== '' && value != null) return { ...scores, [item]: value as number | string }
  const { [item]: _before, ...others } = scores
  return others
}

/** Merges the edits into the latest record, each score separately. */
export const mergeScoreForm = (latest: ScoreForm, mine: ScoreForm, base: ScoreForm) => ({
  ...mergeRecord(latest, mine, base, SCORE_RULES).merged,
  revision: latest.revision,
})
/** Rules for merging two people's scores. '' gives no warning: the user has already seen the colleague's values. */
const SCORE_RULES: MergeRules<ScoreForm> = {
  revision: '',
  attendance: '',
  progress: '',
  scores: mergeScores,
  praise: '',
  improvement: '',
  reason: '',
  internal_note: '',
  correction_reason: '',
}
function mergeScores(latest: RankExamScores, mine: RankExamScores, base: RankExamScores) {
  const edited = Object.keys({ ...base, ...mine }).filter((item) => mine[item] !== base[item])
  return edited.reduce((scores, item) => withScore(scores, item, mine[item]), latest)
}

/** Whether the server has exactly the data that was sent, so that it isn't mistaken for a colleague's change. */
export function isScoreHeld(entry: RankExamEntry, { action, submit, ...sent }: ScoreBody) {
  const { revision, correction_reason, keep_current_grade, ...content } = sent
  // A correction can change the result without changing any score, so only a newer revision proves that it was saved.
  if (action === 'correct' && entry.revision <= revision) return false
  return (!submit || !!entry.submitted_at) && isSavedAs(scoreForm(entry), content)
}
