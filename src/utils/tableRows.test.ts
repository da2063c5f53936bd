import { expect, it } from 'vitest'
import { formatTablePhone, formatTableValue, tableSearchTexts, sortTableRows, tableRowKey } from './tableRows'

it.each([
  ['01012345678', '010-1234-5678'],
  ['0212345678', '02-1234-5678'],
  ['0311234567', '031-123-4567'],
  ['010-1234-5678', '010-1234-5678'],
  ['12345', '12345'],
  ['없음', '-'],
  [null, '-'],
])('shows the phone number %s as %s', (value, shown) => expect(formatTablePhone(value)).toBe(shown))

it.each([
  [null, '-'],
  ['', '-'],
  [0, 0],
  [['초급', '선수반'], '초급, 선수반'],
  [[{ label: '월' }, '', { name: '수' }], '월, 수'],
  [[], '-'],
  [{ a: 1 }, '{"a":1}'],
])('shows the value %j as %s', (value, shown) => expect(formatTableValue(value)).toBe(shown))

it('identifies a row by its key field, its id, else itself', () => {
  const row = { id: 0, code: 'A' }
  expect([
    tableRowKey(row, 'code'),
    tableRowKey(row, 'none'),
    tableRowKey({ x: 1 }),
    tableRowKey(null),
  ]).toEqual(['A', 0, '{"x":1}', ''])
})

it('finds the values of all columns, including phone numbers in any format and tags by name, but no other fields', () => {
  const columns = ['name', 'tel', 'tags'].map((accessorKey) => ({ accessorKey }))
  const rows = [
    { id: 1, name: 'Kim', tel: '01044182076', tags: [{ name: '선수반' }], note: '비밀' },
    { id: 2, name: '김하늘', tel: '010-9930-1122', tags: [] },
  ]
  const texts = tableSearchTexts(rows, columns)
  const found = (search: string) => rows.filter((row) => texts.get(row)!.includes(search)).map(({ id }) => id)
  expect(['kim', '4418-2076', '44182076', '99301122', '선수', '비밀', 'object'].map(found)).toEqual([
    [1],
    [1],
    [1],
    [2],
    [1],
    [],
    [],
  ])
})

it('sorts numbers by size and Korean texts naturally, rows without a value last in both directions', () => {
  const rows = [{ v: '10반' }, { v: '' }, { v: '2반' }, { v: null }, { v: '가' }]
  const sorted = (down: boolean) => sortTableRows(rows, { accessorKey: 'v' }, down).map(({ v }) => v)
  expect([sorted(false), sorted(true)]).toEqual([
    ['2반', '10반', '가', '', null],
    ['가', '10반', '2반', '', null],
  ])
  const days = ['2026-10-04', '2026-03-04', new Date(NaN), '2025-12-31'].map((v) => ({ v }))
  expect(sortTableRows(days, { accessorKey: 'v' }, true).map(({ v }) => v)).toEqual([
    '2026-10-04',
    '2026-03-04',
    '2025-12-31',
    new Date(NaN),
  ])
  const amounts = [{ v: 100 }, { v: 9 }, { v: -1 }]
  expect(sortTableRows(amounts, { accessorKey: 'v' }, false).map(({ v }) => v)).toEqual([-1, 9, 100])
})
