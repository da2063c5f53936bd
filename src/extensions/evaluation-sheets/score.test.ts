import { describe, expect, it } from 'vitest'
import type { EvaluationAnswer, EvaluationItem, EvaluationResult } from './records'
import {
  applyPublishVisibility,
  calculateEvaluationScore,
  createEvaluationItem,
  evaluationAnswerText,
} from './score'

const item = (id: string, changes: Partial<EvaluationItem> = {}): EvaluationItem => ({
  ...createEvaluationItem(),
  id,
  ...changes,
})
const score = (answers: Record<string, Partial<EvaluationAnswer>>, max: number | string = 10) =>
  calculateEvaluationScore(
    { items: [item('a', { max }), item('b'), item('c', { type: 'scale' })] },
    answers as Record<string, EvaluationAnswer>,
  )

describe('the total', () => {
  it.each([
    [{ a: { value: '7.5' } }, 10, { total: 7.5, maximum: 10, normalized: 75 }],
    [{ a: { value: '1' } }, 3, { total: 1, maximum: 3, normalized: 33.33 }],
    [{ a: { value: '0' } }, '10', { total: 0, maximum: 10, normalized: 0 }],
    [{ a: { value: '0.125' } }, 10, { total: 0.13, maximum: 10, normalized: 1.3 }],
    [{ a: { value: '-1' }, b: { value: '3' } }, 10, { total: 2, maximum: 20, normalized: 10 }],
    [{ a: { value: '구' }, b: { value: '5', na: true }, c: { value: '9' } }, 10, undefined],
    [{}, 10, undefined],
  ])('of %o out of %s', (answers, max, total) => expect(score(answers, max)).toEqual(total))
})

it('formats answers', () => {
  const scale = item('a', { type: 'scale', options: [{ value: 'x', label: '잘함' }] })
  expect(evaluationAnswerText(item('a'), { value: '0' })).toBe('0 / 10점')
  expect(evaluationAnswerText(item('a'), { value: '5', na: true })).toBe('해당 없음')
  expect(evaluationAnswerText(item('a'), undefined)).toBe('미평가')
  expect(evaluationAnswerText(scale, { value: 'x' })).toBe('잘함')
  expect(evaluationAnswerText(scale, { value: 'gone' })).toBe('gone')
})

it('removes the parts that are not published', () => {
  const result = {
    snapshot: { items: [item('a')] },
    answers: { a: { value: '5', comment: '좋아요' } },
    calculation: { total: 5 },
    summary: '종합',
  } as unknown as EvaluationResult
  const shown = (items: boolean, comments: boolean, overall = true) =>
    applyPublishVisibility(result, { items, comments, overall })
  expect(shown(true, false).answers.a).toEqual({ value: '5', comment: '' })
  expect(shown(false, true)).toMatchObject({ snapshot: { items: [] }, answers: {}, calculation: {} })
  expect(shown(true, true, false).summary).toBe('')
  expect(result.answers.a!.comment).toBe('좋아요')
})
