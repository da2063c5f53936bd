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
  // Whoever doesn't get the note has none to send: an empty one would wipe it out.
  ...(entry.internal_note !== undefined && { internal_note: entry.internal_note ?? '' }),
  correction_reason: '',
  keep_current_grade: entry.grade_conflict,
})

/** An emptied score is none. */
export function withScore(scores: RankExamScores, item: string, value: unknown): RankExamScores {
  if (value !== '' && value != null) return { ...scores, [item]: value as number | string }
  const { [item]: _before, ...others } = scores
  return others
}

/** The latest record with what was edited here laid over it, each score by itself. */
export const mergeScoreForm = (latest: ScoreForm, mine: ScoreForm, base: ScoreForm) => ({
  ...mergeRecord(latest, mine, base, SCORE_RULES).merged,
  revision: latest.revision,
})
/** Nothing is named: people have seen the colleague's scores when they choose to keep their own. */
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

/** Whether the server has exactly what was sent: then it is no colleague's. */
export function isScoreHeld(entry: RankExamEntry, { action, submit, ...sent }: ScoreBody) {
  const { revision, correction_reason, keep_current_grade, ...content } = sent
  // A correction may change no score, and yet the result: it has arrived only if the record has moved on.
  if (action === 'correct' && entry.revision <= revision) return false
  return (!submit || !!entry.submitted_at) && isSavedAs(scoreForm(entry), content)
}
