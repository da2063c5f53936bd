/*
 * Checks the pure functions that word the toolbar's labels and pick the initial sort, with tables
 * of inputs and results.
 */
import { expect, it } from 'vitest'
import { effectiveDefaultSort, filterDescription, pageSizeLabel, sortLabel } from './tableLabels'

const columns = [
  { accessorKey: 'name', header: '이름', cellType: 'name' as const },
  { accessorKey: 'last', header: '출석', sortHeader: '최근 출석' },
]

// `sortHeader` wins over `header`, and a key without a column gets the general word "정렬".
it.each([
  ['name|asc', '', '이름 ↑'],
  ['last|desc', '', '최근 출석 ↓'],
  ['hidden|asc', '등록순', '정렬'],
  ['', '등록순', '등록순'],
  ['', '', '기본 순서'],
])('names the sort "%s" (natural order "%s") "%s"', (option, natural, label) => {
  expect(sortLabel(option, columns, natural)).toBe(label)
})

// A saved order is returned unchecked, even for a hidden column. The screen's own needs exactly
// two parts, a known direction and a visible column.
it.each([
  ['last|desc', 'name|asc', 'last|desc'],
  ['', 'name|asc', 'name|asc'],
  ['', 'name|asc|x', ''],
  ['', 'name|up', ''],
  ['', 'last|asc', ''],
])('starts with the saved "%s", else a sound "%s": "%s"', (saved, initial, effective) => {
  expect(effectiveDefaultSort(saved, initial, columns, ['name'])).toBe(effective)
})

it('names page sizes and filters', () => {
  // Both 0 and null mean the default of 20, while -1 stands for all rows.
  expect([0, null, 50, -1].map(pageSizeLabel)).toEqual(['20개', '20개', '50개', '전체'])
  const chip = (label: string) => ({ id: label, label, clear: () => {} })
  expect(filterDescription([chip('태그: 초등부'), chip('상태: 이용중')])).toBe(
    '필터 2개 적용: 태그: 초등부, 상태: 이용중',
  )
  expect(filterDescription([])).toBeUndefined()
})
