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

/** Until when somebody can begin: whoever was given more time has an end of their own. */
export const lastStart = ({ deadline, ends_at }: Pick<AttemptRecord, 'deadline' | 'ends_at'>) =>
  deadline || ends_at

/** Why nobody can begin now; empty when it is possible. */
export function startObstacle(
  record: Pick<AttemptRecord, 'exam_state' | 'starts_at' | 'ends_at' | 'deadline'>,
  serverTime: number,
) {
  const { exam_state, starts_at, deadline } = record
  const end = lastStart(record)
  const isOver = !!end && serverTime >= momentOf(end)
  // Also once the exam is over for all others.
  const isLetIn = exam_state === 'closed' && !!deadline && !isOver
  if (exam_state !== 'open' && !isLetIn) return '응시가 마감된 시험입니다. 선생님에게 문의해 주세요.'
  if (starts_at && serverTime < momentOf(starts_at))
    return '아직 응시 시작 전입니다. 시작 시각에 다시 확인해 주세요.'
  return isOver ? '응시 가능한 시간이 지났습니다. 선생님에게 문의해 주세요.' : ''
}
