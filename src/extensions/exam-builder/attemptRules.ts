import { momentOf } from '@/utils/dates'
import { participantStateText } from './questions'
import { PARTICIPANT_STATUS_LABELS, type AttemptRecord, type ExamAnswer, type ExamAnswers } from './records'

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

type Openness = Pick<AttemptRecord, 'exam_state' | 'starts_at' | 'ends_at' | 'deadline'>

/** Why nobody can begin now; empty when it is possible. */
export function startObstacle(record: Openness, serverTime: number) {
  if (isClosed(record, serverTime)) return '응시가 마감된 시험입니다. 선생님에게 문의해 주세요.'
  if (record.starts_at && serverTime < momentOf(record.starts_at))
    return '아직 응시 시작 전입니다. 시작 시각에 다시 확인해 주세요.'
  return isLate(record, serverTime) ? '응시 가능한 시간이 지났습니다. 선생님에게 문의해 주세요.' : ''
}

/** How a member's exam stands: nobody is "before" one that takes no more answers. */
export function attemptStateText(record: AttemptRecord, isPast: boolean) {
  const { exam_state, state, mode, server_time } = record
  if (exam_state === 'cancelled') return PARTICIPANT_STATUS_LABELS.cancelled
  const now = momentOf(server_time)
  const isOver = isClosed(record, now) || isLate(record, now)
  // Who sat it on paper is known only once the teacher has looked through the sheets.
  if (mode === 'paper' && state === 'assigned' && isPast && !isOver) return '제출 확인 전'
  return participantStateText(state, isOver)
}

function isLate(record: Openness, serverTime: number) {
  const end = lastStart(record)
  return !!end && serverTime >= momentOf(end)
}

function isClosed(record: Openness, serverTime: number) {
  // Whoever was given more time is let in also once the exam is over for all others.
  const isLetIn = record.exam_state === 'closed' && !!record.deadline && !isLate(record, serverTime)
  return record.exam_state !== 'open' && !isLetIn
}
