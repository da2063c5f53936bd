/*
 * Checks pasting short answers, showing answers as text and adding up points.
 */
import { expect, it } from 'vitest'
import { createQuestion, formatAnswerText, parseShortAnswerPaste, totalPoints } from './questions'
import type { ExamAnswer, QuestionType } from './records'

it('creates short-answer questions from two pasted columns', () => {
  const text = '3 < 5 & <b>\t 참 \r\nthree\tcolumns\there\n\nalone\n사과\tapple\n'
  const lines = parseShortAnswerPaste(text)
  expect(lines.map(({ line, error }) => [line, !error])).toEqual([
    [1, true],
    [2, false],
    [3, false],
    [4, false],
    [5, true],
  ])
  expect(lines[0]!.question).toMatchObject({
    type: 'short',
    body: '<p>3 &lt; 5 &amp; &lt;b&gt;</p>',
    solutions: ['참'],
  })
})

it.each<[QuestionType, ExamAnswer | undefined, string]>([
  ['choice', 'a', '사과'],
  ['multiple', ['b', 'a'], '배, 사과'],
  ['multiple', [], '답안 없음'],
  ['choice', 'gone', 'gone'],
  ['short', 'a', 'a'],
  ['essay', '', '답안 없음'],
  ['ox', undefined, '답안 없음'],
])('formats the answer to a %s question, %j, as %s', (type, answer, text) => {
  // Every type gets these choices, so the short answer "a" must stay as typed, not become `사과`. An
  // unknown id is shown as it is.
  const choices = [
    { id: 'a', text: '사과' },
    { id: 'b', text: '배' },
  ]
  expect(formatAnswerText({ ...createQuestion(type), choices }, answer)).toBe(text)
})

it('adds up points without rounding errors', () => {
  // Empty and non-numeric points count as 0, and the sum is rounded to hundredths because 0.1 +
  // 0.2 isn't exactly 0.3 in floating point.
  const points = ['0.1', '0.2', '', 'x', '5']
  expect(totalPoints(points.map((typed) => ({ points: typed })))).toBe(5.3)
})
