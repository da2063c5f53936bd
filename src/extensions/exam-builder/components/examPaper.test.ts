import { expect, it } from 'vitest'
import { createQuestion } from '../questions'
import type { ExamPaper, ExamPassage, SavedQuestion } from '../records'
import { addCopy, refusalOf, withPassage } from './examPaper'

const passage = (id: string): ExamPassage => ({ id, title: '지문', body: '<p>글</p>', images: [] })
const saved = (changes: Partial<SavedQuestion> = {}): SavedQuestion => ({
  id: '7',
  subject_id: '1',
  subject_name: '영어',
  unit: '',
  content: { ...createQuestion(), unit: '옛 단원', passage: passage('stored') },
  archived: false,
  revision: 3,
  can_edit: true,
  ...changes,
})

it('adds a saved question with a new copy of its passage each time', () => {
  const paper: ExamPaper = { questions: [], passages: [] }
  const one = saved()
  addCopy(paper, one.content, one)
  addCopy(paper, one.content, one)
  const [first, second] = paper.questions
  expect(new Set([one.content.id, first!.id, second!.id]).size).toBe(3)
  expect(paper.passages.map(({ id }) => id)).toEqual([first!.passage_id, second!.passage_id])
  expect(new Set(['stored', ...paper.passages.map(({ id }) => id)]).size).toBe(3)
  expect(first).toMatchObject({ unit: '', bank_import: { id: '7', revision: 3 } })
  expect(first).not.toHaveProperty('passage')
  first!.choices[0]!.text = '고침'
  expect([one.content, second!].map(({ choices }) => choices[0]!.text)).toEqual(['', ''])
})

it("copies an exam's own question with its shared passage, and includes the passage when saving the question", () => {
  const question = { ...createQuestion(), passage_id: 'shared' }
  const paper: ExamPaper = { questions: [question], passages: [passage('shared')] }
  addCopy(paper, question)
  expect(paper.passages).toHaveLength(1)
  expect(paper.questions[1]).toEqual({ ...question, id: paper.questions[1]!.id })
  expect(withPassage(paper, question).passage).toEqual(passage('shared'))
  expect(withPassage(paper, createQuestion()).passage).toBeNull()
})

it.each([
  [99, 30, false, ''],
  [100, 0, false, '최대 100문항까지 추가할 수 있습니다.'],
  [1, 29, true, ''],
  [1, 30, true, '공통 지문은 최대 30개까지 추가할 수 있습니다.'],
])('%i questions and %i passages, one more with a passage: %s', (questions, passages, brings, refusal) => {
  const paper = {
    questions: Array.from({ length: questions }, () => createQuestion()),
    passages: Array.from({ length: passages }, (_, at) => passage(String(at))),
  }
  expect(refusalOf(paper, brings ? saved().content : createQuestion())).toBe(refusal)
})
