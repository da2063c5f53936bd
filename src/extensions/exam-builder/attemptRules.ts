import { momentOf } from '@/utils/dates'
import type { AttemptRecord, ExamAnswer, ExamAnswers } from './records'

type Answer = ExamAnswer | undefined

export const isAnswered = (answer: Answer) => (Array.isArray(answer) ? answer.length > 0 : !!answer?.trim())

/** Whatever is empty is the same answer: none. */
const written = (answer: Answer) =>
  JSON.stringify(isAnswered(answer) ? (Array.isArray(answer) ? answer : answer!.trim()) : '')

/** The numbers of the questions to which the server has another answer than this device. */
export const differingNumbers = ({ paper }: AttemptRecord, ours: ExamAnswers, theirs: ExamAnswers) =>
  paper.questions.flatMap(({ id }, at) => (written(ours[id]) === written(theirs[id]) ? [] : [at + 1]))

/** Until the attempt closes; without a deadline there is no end. */
export const secondsLeft = ({ deadline }: Pick<AttemptRecord, 'deadline'>, serverTime: number) =>
  deadline ? Math.max(0, Math.ceil((momentOf(deadline) - serverTime) / 1000)) : Infinity

/** "90:00" for an hour and a half. */
export const formatCountdown = (seconds: number) =>
  `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`

/** Why nobody can begin now; empty when it is possible. */
export function startObstacle(
  { exam_state, starts_at, ends_at }: Pick<AttemptRecord, 'exam_state' | 'starts_at' | 'ends_at'>,
  serverTime: number,
) {
  if (exam_state !== 'open') return '응시가 마감된 시험입니다. 선생님에게 문의해 주세요.'
  if (starts_at && serverTime < momentOf(starts_at))
    return '아직 응시 시작 전입니다. 시작 시각에 다시 확인해 주세요.'
  if (ends_at && serverTime >= momentOf(ends_at))
    return '응시 가능한 시간이 지났습니다. 선생님에게 문의해 주세요.'
  return ''
}
