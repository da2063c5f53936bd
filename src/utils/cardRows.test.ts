/*
 * Checks how card rows are searched, sorted and turned into text, using minimal columns that have
 * little more than a key.
 */
import { expect, it } from 'vitest'
import { cardValueText, searchCardRows, sortCardRows } from './cardRows'

const column = (accessorKey: string, more = {}) => ({ accessorKey, ...more })

it('finds rows by every searchable field, also by the names in a list', () => {
  const rows = [
    { id: 1, name: '바이올린', tags: [{ name: 'ABC반' }] },
    { id: 2, name: 'abc', memo: 'x' },
    { id: 3, memo: 'abc', teacher: { name: '김선생', tel: '010' } },
  ]
  const columns = [column('name'), column('tags'), column('memo', { searchable: false }), column('teacher')]
  const found = (text: string) => searchCardRows(rows, columns, text).map(({ id }) => id)
  // Row 1 matches through its tag despite the capitals, and the spaces around the text don't
  // count. Row 3 has "abc" only in the unsearchable memo, so it is left out.
  expect([found(' abc '), found('김선생'), found('')]).toEqual([[1, 2], [3], [1, 2, 3]])
})

// Numbers inside texts compare by value, so 9 comes before 10; null comes first, or last when
// descending.
it.each([
  [
    ['항목 10', '항목 9', null],
    [null, '항목 9', '항목 10'],
  ],
  [
    [10, 9],
    [9, 10],
  ],
])('sorts %j as %j', (values, sorted) => {
  const rows = values.map((value) => ({ value }))
  const order = (descending: boolean) =>
    sortCardRows(rows, column('value'), descending).map(({ value }) => value)
  expect([order(false), order(true)]).toEqual([sorted, sorted.toReversed()])
})

// Zero is a value and stays a number, while null and an empty list become a dash; empty list
// entries are skipped.
it.each([
  [null, '-'],
  [0, 0],
  [[{ label: '월' }, '', { name: '수' }], '월, 수'],
  [[], '-'],
])('shows %j as %s', (value, text) => {
  expect(cardValueText(value)).toBe(text)
})
