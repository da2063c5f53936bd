import { expect, it } from 'vitest'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { press, says } from '../../../../tests/page'
import { createQuestion } from '../questions'
import type { ExamQuestion } from '../records'
import QuestionView from './QuestionView.vue'

const server = useLocalServer()

const PASSAGE = { id: 'p', title: '지문 제목', body: '<p>지문</p>', images: [] }
const show = async (question: Partial<ExamQuestion>, props = {}) => {
  await server.signIn()
  const choices = [
    { id: 'a', text: '사과' },
    { id: 'b', text: '배' },
  ]
  const given = { ...createQuestion(question.type), choices, ...question }
  await mountApp(QuestionView, { question: given, solutions: true, ...props }, '/center/A1')
  await settled()
  return document.body.textContent!.replace(/\s+/g, ' ')
}

it.each<[Partial<ExamQuestion>, string, boolean]>([
  [{ type: 'choice', solutions: ['b'] }, '정답: 배', true],
  [{ type: 'short', solutions: ['a', '둘'] }, '정답: a, 둘', false],
  [{ type: 'short', solutions: [] }, '정답: 답안 없음', false],
  [{ type: 'essay' }, '채점 방식: 직접 채점', false],
  [{ type: 'essay', all_correct: true }, '채점 방식: 모두 정답', false],
])('shows the solution of the question %o', async (question, solution, hasChoices) => {
  const text = await show(question)
  expect(text).toContain(solution)
  expect(text.includes('1. 사과')).toBe(hasChoices)
})

it("shows the question's own passage if the exam doesn't contain it", async () => {
  const own = { ...PASSAGE, id: 'own', title: '함께 저장한 지문' }
  expect(await show({ passage_id: 'p', passage: own }, { passages: [PASSAGE] })).toContain('지문 제목')
  expect(await show({ passage_id: 'gone', passage: own }, { passages: [PASSAGE] })).toContain(own.title)
})

it('can reload a picture that failed to load', async () => {
  server.world.faults.push({ route: 'GET /exam-builder/assets/{id}/', status: 500 })
  await show({ images: [{ id: 'sample', alt: '그림' }] })
  await says('이미지를 불러오지 못했습니다.')
  await press('다시 시도')
  await settled()
  expect(document.querySelector('img')!.alt).toBe('그림')
})
