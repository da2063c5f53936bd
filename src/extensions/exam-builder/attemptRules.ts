import { timestampOf } from '@/utils/dates'
import { participantStateText } from './questions'
import { PARTICIPANT_STATUS_LABELS, type AttemptRecord, type ExamAnswer, type ExamAnswers } from './records'

type Answer = ExamAnswer | undefined

export const isAnswered = (answer: Answer) => (Array.isArray(answer) ? answer.length > 0 : !!answer?.trim())

/** Serialises an answer for comparison. All empty answers are equal. */
const written = (answer: Answer) =>
  JSON.stringify(isAnswered(answer) ? (Array.isArray(answer) ? answer : answer!.trim()) : '')

/** Returns the numbers of the questions whose answers differ. */
export const differingNumbers = ({ paper }: AttemptRecord, ours: ExamAnswers, theirs: ExamAnswers) =>
  paper.questions.flatMap(({ id }, at) => (written(ours[id]) === written(theirs[id]) ? [] : [at + 1]))

/** Returns the seconds until the deadline, or `Infinity` without one. */
export const secondsLeft = ({ deadline }: Pick<AttemptRecord, 'deadline'>, serverTime: number) =>
  deadline ? Math.max(0, Math.ceil((timestampOf(deadline) - serverTime) / 1000)) : Infinity

/** Formats 5400 seconds as "90:00". */
export const formatCountdown = (seconds: number) =>
  `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`

/** Latest time to start the exam. A member with extra time has a deadline of their own. */
export const lastStart = ({ deadline, ends_at }: Pick<AttemptRecord, 'deadline' | 'ends_at'>) =>
  deadline || ends_at

type Openness = Pick<AttemptRecord, 'exam_state' | 'starts_at' | 'ends_at' | 'deadline'>

/** Returns why the exam can't be started now, or an empty text. */
export function startObstacle(record: Openness, serverTime: number) {
  if (isClosed(record, serverTime)) return '응시가 마감된 시험입니다. 선생님에게 문의해 주세요.'
  if (record.starts_at && serverTime < timestampOf(record.starts_at))
    return '아직 응시 시작 전입니다. 시작 시각에 다시 확인해 주세요.'
  return isLate(record, serverTime) ? '응시 가능한 시간이 지났습니다. 선생님에게 문의해 주세요.' : ''
}

/** Returns the status of a member's exam. An exam that is over is never shown as still to be taken. */
export function attemptStateText(record: AttemptRecord, isPast: boolean) {
  const { exam_state, state, mode, server_time } = record
  if (exam_state === 'cancelled') return PARTICIPANT_STATUS_LABELS.cancelled
  const now = timestampOf(server_time)
  const isOver = isClosed(record, now) || isLate(record, now)
  // The teacher hasn't recorded yet who took the paper exam.
  if (mode === 'paper' && state === 'assigned' && isPast && !isOver) return '제출 확인 전'
  return participantStateText(state, isOver)
}

function isLate(record: Openness, serverTime: number) {
  const end = lastStart(record)
  return !!end && serverTime >= timestampOf(end)
}

function isClosed(record: Openness, serverTime: number) {
  // A member with extra time can still start after the exam was closed for the others.
  const isLetIn = record.exam_state === 'closed' && !!record.deadline && !isLate(record, serverTime)
  return record.exam_state !== 'open' && !isLetIn
}
