import { copyOf } from '@/utils/copyOf'
import { timestampOf, writtenTime } from '@/utils/dates'
import { htmlOfText } from '@/utils/plainText'
import { createRequestId } from '@/utils/requestIdentity'
import {
  EXAM_STATUS_LABELS,
  PARTICIPANT_STATUS_LABELS,
  QUESTION_TYPE_LABELS,
  type ExamAnswer,
  type ExamQuestion,
  type ExamRecord,
  type ExamRow,
  type ParticipantState,
  type QuestionType,
} from './records'

export const MOST_QUESTIONS = 100
export const createExamItemId = () => createRequestId()
export const cloneExamData = copyOf

/** Formats the period in which an exam can be taken. */
export const examPeriod = ({ starts_at, ends_at }: { starts_at?: string | null; ends_at?: string | null }) =>
  starts_at || ends_at ? `${formatExamDateTime(starts_at)} ~ ${formatExamDateTime(ends_at)}` : '제한 없음'
export const formatExamDateTime = (time: string | null | undefined) => writtenTime(time) || '제한 없음'

/** Converts a Korean time, "YYYY-MM-DDTHH:mm", to the server's format. Returns `null` if it is empty. */
export const instantOf = (minute: string | null | undefined) => (minute ? `${minute}:00+09:00` : null)

/** Returns the status of an exam. An open exam whose time is over is shown as closed. */
export const examStateText = ({ state, closed }: Pick<ExamRow, 'state' | 'closed'>) =>
  state === 'open' && closed ? '응시 마감' : EXAM_STATUS_LABELS[state]

/** Whether the exam is over for most members. One member with extra time may still be writing. */
export function isExamOver(exam?: Partial<Pick<ExamRecord, 'state' | 'closed' | 'ends_at'>>) {
  const { state, closed, ends_at } = exam ?? {}
  return !!closed || state === 'closed' || (!!ends_at && timestampOf(ends_at) <= Date.now())
}

/** Returns the status of a participant. Somebody who hasn't taken the exam is shown as "미응시" once it is over. */
export const participantStateText = (state: ParticipantState, isOver: boolean) =>
  state === 'assigned' && isOver ? '미응시' : PARTICIPANT_STATUS_LABELS[state]

const OX_CHOICES = [
  { id: 'o', text: 'O' },
  { id: 'x', text: 'X' },
]
export const createChoice = () => ({ id: createExamItemId(), text: '' })

export const createQuestion = (type: QuestionType = 'choice'): ExamQuestion => ({
  id: createExamItemId(),
  type,
  body: '',
  points: '1',
  images: [],
  explanation: '',
  explanation_images: [],
  passage_id: '',
  case_sensitive: true,
  choices: type === 'ox' ? copyOf(OX_CHOICES) : Array.from({ length: 4 }, createChoice),
  solutions: [],
})

/** Whether the question is answered by choices. Other types may also contain choices, which aren't shown. */
export const hasChoices = ({ type }: Pick<ExamQuestion, 'type'>) =>
  ['choice', 'multiple', 'ox'].includes(type)

/**
 * Parses two columns copied from a spreadsheet, question and answer. Each line gives a question or an error.
 */
export function parseShortAnswerPaste(
  text: string,
): { line: number; question?: ExamQuestion; error?: string }[] {
  const lines = text.trim().split(/\r?\n/)
  return lines.map((line, at) => {
    const columns = line.split('\t').map((column) => column.trim())
    if (columns.length !== 2 || !columns.every(Boolean))
      return { line: at + 1, error: '문제와 정답을 두 열로 입력해 주세요.' }
    const [body, solution] = columns as [string, string]
    const question = createQuestion('short')
    question.body = htmlOfText(body)
    question.solutions = [solution]
    return { line: at + 1, question }
  })
}

/** Returns an answer as text. Choices are shown by their texts. */
export function formatAnswerText(
  question: Pick<ExamQuestion, 'type' | 'choices'>,
  answer: ExamAnswer | null | undefined,
) {
  const texts = new Map(hasChoices(question) ? question.choices.map(({ id, text }) => [id, text]) : [])
  const given = [answer ?? ''].flat().filter(Boolean)
  return given.map((one) => texts.get(one) || one).join(', ') || '답안 없음'
}

/**
 * Whether the question is graded automatically but has no accepted answer, so that every answer would be
 * wrong.
 */
export const lacksSolution = ({
  type,
  all_correct,
  solutions,
}: Pick<ExamQuestion, 'type' | 'all_correct' | 'solutions'>) =>
  type !== 'essay' && !all_correct && !solutions.some((one) => one.trim())

/** Whether the question has neither text nor pictures. */
export const isBlankQuestion = ({ body, images }: Pick<ExamQuestion, 'body' | 'images'>) =>
  !body.replace(/<[^>]*>|&nbsp;|\s/g, '') && !images.length

/** Whether the score is between 0 and `most`. It can be empty, for an answer that isn't graded yet. */
export const isPossibleScore = (score: string | number | null | undefined, most: string | number) =>
  String(score ?? '').trim() === '' || (Number(score) >= 0 && Number(score) <= Number(most))

/** Returns a title such as "3번 · 단답형". */
export const questionTitle = ({ type }: Pick<ExamQuestion, 'type'>, at: number) =>
  `${at + 1}번 · ${QUESTION_TYPE_LABELS[type]}`

/** Adds up the points. Empty fields count as 0. */
export const totalPoints = (questions: Pick<ExamQuestion, 'points'>[]) =>
  Math.round(questions.reduce((sum, { points }) => sum + (Number(points) || 0), 0) * 100) / 100
