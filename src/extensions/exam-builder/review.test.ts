/*
 * Checks the text form in which solutions are edited, and the line that describes what a step does
 * to a participant.
 */
import { expect, it } from 'vitest'
import { createQuestion } from './questions'
import type { QuestionType } from './records'
import { readSolutions, reviewLines, solutionLines } from './review'

/**
 * Fixed ids replace the generated ones, so that positions 1 to 4 stand for `a` to `d`.
 */
const question = (type: QuestionType, solutions: string[]) => ({
  ...createQuestion(type),
  choices: ['a', 'b', 'c', 'd'].map((id) => ({ id, text: id })),
  solutions,
})

it.each<[QuestionType, solutions: string[], lines: string, typed: string, sent: string[]]>([
  ['multiple', ['a', 'c'], '1\n3', '2\n\n 4 ', ['b', 'd']],
  ['choice', ['b'], '2', '7', ['7']],
  // The question contains choices that aren't used, so a number is an answer, not the position of a choice.
  ['short', ['12', '열둘'], '12\n열둘', '2', ['2']],
])('edits the answers of a question with %s', (type, solutions, lines, typed, sent) => {
  // Solutions of choice questions appear as positions counted from 1, one per line: `a` and `c`
  // give 1 and 3.
  expect(solutionLines(question(type, solutions))).toBe(lines)
  // Reading back ignores blank lines and surrounding spaces. A number without a matching choice,
  // such as 7 of four, is kept as typed.
  expect(readSolutions(question(type, solutions), typed)).toEqual(sent)
})

it('describes the effect of each step on a participant', () => {
  const row = { id: 'p', name: '황소율' }
  const texts = (step: Parameters<typeof reviewLines>[0], more: object) =>
    reviewLines(step, { token: '', results: [{ ...row, ...more }] }).map(({ text }) => text)[0]
  // A score of 0 must be written as a number; in the next case only `null` reads as ungraded.
  expect(texts('publish', { score: 0, maximum: 20, review: true })).toBe('황소율 · 0 / 20점 · 정답·해설 포함')
  expect(texts('correction', { before: null, after: 0, kept_manual: true })).toBe(
    '황소율 · 미채점 → 0점 (수동 점수 유지)',
  )
  // A transfer can carry a status in place of a score, and `null` before it means that nothing was
  // transferred yet.
  expect(texts('transfer', { before: null, after: { status: '결시' }, changed: true })).toBe(
    '황소율 · 미반영 → 결시',
  )
  expect(texts('transfer', { before: { score: 5 }, after: { score: 5 }, changed: false })).toBe(
    '황소율 · 5 → 5 (변경 없음)',
  )
})
