import { copyOf } from '@/utils/copyOf'
import { momentOf, writtenTime } from '@/utils/dates'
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

/** When an exam can be taken. */
export const examPeriod = ({ starts_at, ends_at }: { starts_at?: string | null; ends_at?: string | null }) =>
  starts_at || ends_at ? `${formatExamDateTime(starts_at)} ~ ${formatExamDateTime(ends_at)}` : '제한 없음'
export const formatExamDateTime = (time: string | null | undefined) => writtenTime(time) || '제한 없음'

/** A time of Korea's clocks, "YYYY-MM-DDTHH:mm", as the server is told; null for none. */
export const instantOf = (minute: string | null | undefined) => (minute ? `${minute}:00+09:00` : null)

/** An exam whose time is over takes no more answers, though nobody has closed it. */
export const examStateText = ({ state, closed }: Pick<ExamRow, 'state' | 'closed'>) =>
  state === 'open' && closed ? '응시 마감' : EXAM_STATUS_LABELS[state]

/** An exam isn't closed as long as one member with more time is still writing; for the others it is over. */
export function isExamOver(exam?: Partial<Pick<ExamRecord, 'state' | 'closed' | 'ends_at'>>) {
  const { state, closed, ends_at } = exam ?? {}
  return !!closed || state === 'closed' || (!!ends_at && momentOf(ends_at) <= Date.now())
}

/** Nobody is "before" an exam that is over. */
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

/** Whether its answers are choices. Other questions carry choices that nobody sees. */
export const hasChoices = ({ type }: Pick<ExamQuestion, 'type'>) =>
  ['choice', 'multiple', 'ox'].includes(type)

/** Two columns from a spreadsheet, question and answer: each line gives a question or says what is wrong with it. */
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

/** An answer as it is read: choices by their texts. */
export function formatAnswerText(
  question: Pick<ExamQuestion, 'type' | 'choices'>,
  answer: ExamAnswer | null | undefined,
) {
  const texts = new Map(hasChoices(question) ? question.choices.map(({ id, text }) => [id, text]) : [])
  const given = [answer ?? ''].flat().filter(Boolean)
  return given.map((one) => texts.get(one) || one).join(', ') || '답안 없음'
}

/** Graded by itself, but with nothing to compare an answer with: whatever is answered would be wrong. */
export const lacksSolution = ({
  type,
  all_correct,
  solutions,
}: Pick<ExamQuestion, 'type' | 'all_correct' | 'solutions'>) =>
  type !== 'essay' && !all_correct && !solutions.some((one) => one.trim())

/** Nothing to read and nothing to see: there is no question yet. */
export const isBlankQuestion = ({ body, images }: Pick<ExamQuestion, 'body' | 'images'>) =>
  !body.replace(/<[^>]*>|&nbsp;|\s/g, '') && !images.length

/** An empty one is still to come. */
export const isPossibleScore = (score: string | number | null | undefined, most: string | number) =>
  String(score ?? '').trim() === '' || (Number(score) >= 0 && Number(score) <= Number(most))

/** Names a question of a paper: "3번 · 단답형". */
export const questionTitle = ({ type }: Pick<ExamQuestion, 'type'>, at: number) =>
  `${at + 1}번 · ${QUESTION_TYPE_LABELS[type]}`

/** The sum of what was typed; an empty text counts nothing. */
export const totalPoints = (questions: Pick<ExamQuestion, 'points'>[]) =>
  Math.round(questions.reduce((sum, { points }) => sum + (Number(points) || 0), 0) * 100) / 100
