import { expect, it } from 'vitest'
import type { EvaluationEntry } from '../records'
import { createEvaluationItem } from '../score'
import { entryContent, entryForm, missingItems, scoreProblem, withPhrase } from './entryForm'

const [first, second] = ['a', 'b'].map((id) => ({ ...createEvaluationItem(), id, name: id }))
const schema = { name: '', description: '', show_total: true, items: [first!, second!] }
const form = (answers: EvaluationEntry['answers']) =>
  entryForm({ answers, summary: '좋습니다' } as EvaluationEntry, schema)

it('treats 0 and "not applicable" as answers', () => {
  expect(missingItems(schema, form({ a: { value: '0' }, b: { value: '', na: true } }))).toEqual([])
  expect(missingItems(schema, form({ a: { value: null }, gone: { value: '3' } }))).toEqual([first, second])
})

it('keeps the comments of an excluded member, but not the answers', () => {
  const written = form({ a: { value: '3' } })
  expect(entryContent(written, 4, 'skipped')).toMatchObject({ answers: {}, summary: '좋습니다', revision: 4 })
  expect(entryContent(written, 4, 'draft').answers.a).toEqual({ value: '3', na: false, comment: '' })
})

it.each([
  ['10', true],
  ['10.01', false],
  ['-1', false],
  ['3.33', true],
  ['3.333', false],
  ['', true],
])('accepts a score of "%s" out of 10: %s', (value, isFine) =>
  expect(!scoreProblem(first!, { value })).toBe(isFine),
)

it('inserts a phrase up to the maximum length', () => {
  expect(withPhrase('', '잘했어요')).toBe('잘했어요')
  expect(withPhrase('가'.repeat(2990), '나'.repeat(20))).toHaveLength(3000)
})
