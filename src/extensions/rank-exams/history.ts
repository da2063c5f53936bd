/*
 * Puts the events of an exam into words: what happened, how the verdict changed and which scores
 * differ. All three functions work from the event's own data; only item names and their order come
 * from the entry.
 */
import { labelIn } from '@/utils/labelIn'
import { scoreText } from './latestLines'
import { rankExamResultLabels, type RankExamEntry, type RankExamEvent } from './records'

const LABELS = {
  created: '심사 생성',
  updated: '심사 정보 변경',
  participant_added: '대상자 추가',
  participant_removed: '대상자 제외',
  started: '채점 시작',
  score_saved: '채점 저장',
  score_submitted: '채점 제출',
  finalized: '결과 확정',
  corrected: '결과 정정',
  published: '보호자 공개',
  cancelled: '심사 취소',
  copied: '심사 복사',
  evaluator_changed: '담당자 변경',
  grade_kept: '현재 급수 유지',
  delivery: '안내 발송',
  photo_changed: '참고 사진 변경',
  photo_removed: '참고 사진 삭제',
}
/**
 * An action without a label reads `심사 변경`, so an unfamiliar event still shows.
 */
export const eventText = ({ action, data }: RankExamEvent) =>
  (labelIn(LABELS, action) ?? '심사 변경') + (data.adjustment_reason ? ' · 판정 조정' : '')

/** Describes the result before and after a change; empty if the server doesn't say. */
export function verdictText({ data: { before, after } }: Pick<RankExamEvent, 'data'>) {
  if (!after?.result) return ''
  const now = rankExamResultLabels[after.result]
  // From `pending` to `pass` gives `판정: 미확정 → 합격`; an equal or missing earlier result leaves just
  // `판정: 합격`.
  const isChanged = before?.result && before.result !== after.result
  return `판정: ${isChanged ? `${rankExamResultLabels[before.result!]} → ` : ''}${now}`
}

/** Lists the changed scores by item; empty if the candidate has been removed. */
export function changedScores({ data }: RankExamEvent, entry: RankExamEntry | undefined) {
  const before = data.before?.scores
  if (!before || !entry) return []
  // Without later scores, each earlier one is listed as changing to `미채점`.
  const after = data.after?.scores ?? {}
  return entry.rubric.items
    .filter(({ id }) => before[id] !== after[id])
    .map(({ id, name }) => `${name}: ${scoreText(before[id])} → ${scoreText(after[id])}`)
}
