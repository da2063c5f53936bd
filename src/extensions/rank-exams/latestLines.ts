import type { RankExamEntry, RubricItem } from './records'

const MARKS: Record<string, string> = { pass: '통과', improve: '보완 필요' }
/** Formats a score, including a missing one. */
export const scoreText = (value: number | string | undefined) =>
  value === undefined || value === '' ? '미채점' : (MARKS[value] ?? String(value))

/** Describes a candidate's data that a colleague has saved. */
export function latestLines({
  finalized_at,
  submitted_at,
  rubric,
  scores,
  praise,
  improvement,
}: RankExamEntry) {
  const state = finalized_at ? '결과 확정됨' : submitted_at ? '채점 완료' : '채점 중'
  const lineOf = ({ id, name }: RubricItem) => `${name}: ${scoreText(scores[id])}`
  return [
    `최근 저장: ${state}`,
    ...rubric.items.map(lineOf),
    ...(praise ? [`잘한 점: ${praise}`] : []),
    ...(improvement ? [`보완할 점: ${improvement}`] : []),
  ]
}
