import { cloneExamData, createExamItemId, MOST_QUESTIONS } from '../questions'
import type { ExamPaper, ExamPassage, ExamQuestion, SavedQuestion } from '../records'

export const MOST_PASSAGES = 30
const TOO_MANY_QUESTIONS = `최대 ${MOST_QUESTIONS}문항까지 추가할 수 있습니다.`
const TOO_MANY_PASSAGES = `공통 지문은 최대 ${MOST_PASSAGES}개까지 추가할 수 있습니다.`

/** Returns why the question can't be added, or an empty text. */
export function refusalOf({ questions, passages }: ExamPaper, question?: ExamQuestion) {
  if (questions.length >= MOST_QUESTIONS) return TOO_MANY_QUESTIONS
  return question?.passage && passages.length >= MOST_PASSAGES ? TOO_MANY_PASSAGES : ''
}

/** Adds a copy of a question with an id of its own. A saved question also adds its passage. */
export function addCopy(paper: ExamPaper, question: ExamQuestion, saved?: SavedQuestion) {
  const { passage, ...copy } = cloneExamData(question)
  copy.id = createExamItemId()
  if (saved) {
    copy.unit = saved.unit || ''
    copy.bank_import = { id: saved.id, revision: saved.revision as number }
  }
  if (passage) {
    copy.passage_id = createExamItemId()
    paper.passages.push({ ...passage, id: copy.passage_id })
  }
  paper.questions.push(copy)
  return copy.id
}

export const isUsed = ({ questions }: Pick<ExamPaper, 'questions'>, { id }: Pick<ExamPassage, 'id'>) =>
  questions.some(({ passage_id }) => passage_id === id)

/** Returns the question together with its passage. */
export const withPassage = ({ passages }: ExamPaper, question: ExamQuestion): ExamQuestion => ({
  ...question,
  passage: passages.find(({ id }) => id === question.passage_id) ?? null,
})
