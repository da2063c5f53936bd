/*
 * Checks which differences between sent values and the saved record count as saved. Spacing,
 * hyphens in numbers, order and empty nested fields may differ; other values may not.
 */
import { expect, it } from 'vitest'
import { isSavedAs } from './isSavedAs'

/**
 * The record in the tests below lists these fields in another order, on both levels.
 */
const SCORES = { form: { praise: '좋아요', scores: { 1: 5, 2: 3 } } }

// In the last row the hyphen is a minus sign: "-5" doesn't begin with a digit, so it stays and
// differs from "5".
it.each<[string, object, object, boolean]>([
  [
    'texts trimmed and numbers without hyphens',
    { name: ' 김 하나', tel: '010-1' },
    { name: '김 하나', tel: '0101' },
    true,
  ],
  ['more fields than were sent', { name: '하나' }, { id: 1, name: '하나' }, true],
  ['a field that was emptied', { memo: '' }, { memo: '이전' }, false],
  ['nested fields in another order', SCORES, { form: { scores: { 2: 3, 1: 5 }, praise: '좋아요' } }, true],
  ['another nested value', SCORES, { form: { scores: { 1: 5, 2: 4 }, praise: '좋아요' } }, false],
  ['a nested value more', SCORES, { form: { scores: { 1: 5, 2: 3, 3: 1 }, praise: '좋아요' } }, false],
  ['an empty nested value in place of none', { form: { note: null } }, { form: {} }, true],
  ['a list in another order', { tags: [1, 2] }, { tags: [2, 1] }, true],
  ['a list of other objects', { rows: [{ id: 1 }] }, { rows: [{ id: 2 }] }, false],
  ['a loss in place of a gain', { points: -5 }, { points: 5 }, false],
])('%s', (_case, sent, record, expected) => {
  expect(isSavedAs(record, sent)).toBe(expected)
})

it('reports a changed order only with `inOrder`', () => {
  const sent = { people: [{ name: '하나' }, { name: '두리' }] }
  const record = { people: [{ name: '두리' }, { name: '하나' }] }
  // Without the option both lists are sorted before they are compared.
  expect([isSavedAs(record, sent), isSavedAs(record, sent, { inOrder: true })]).toEqual([true, false])
})
