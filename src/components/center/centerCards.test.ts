/*
 * Checks the search, the order and the limit of the centre cards by comparing the codes that
 * remain.
 */
import { expect, it } from 'vitest'
import { roleLabels, shownCenters, type CenterSort } from './centerCards'

/**
 * The second centre has no name and a role without a label or rank, which covers both fallbacks.
 */
const centers = [
  { center_code: 'TD3X8B', center_name: '참누리 태권도장', role: 'instructor' },
  { center_code: 'ZZ0000', center_name: null, role: 'owner' },
  { center_code: 'SW2L9C', center_name: '푸른물결 수영센터', role: 'member' },
  { center_code: 'HG7K2M', center_name: '한결음악학원', role: 'admin' },
]
const codes = (search: string, sort: CenterSort = 'name|asc') =>
  shownCenters(centers, search, sort, roleLabels('수강생')).map(({ center_code }) => center_code)

// `한ㄱ` matches because folding splits 결 into letters, the first of which is ㄱ.
it.each([
  [' hg7 ', ['HG7K2M']],
  ['강사', ['TD3X8B']],
  ['수강생', ['SW2L9C']],
  ['OWNER', ['ZZ0000']],
  ['한ㄱ', ['HG7K2M']],
  ['없는 곳', []],
])('"%s" finds %j', (search, expected) => {
  expect(codes(search)).toEqual(expected)
})

it('sorts by name or role, with unknown roles last', () => {
  // A missing name sorts as empty text, hence first here and last in descending order.
  expect(codes('')).toEqual(['ZZ0000', 'TD3X8B', 'SW2L9C', 'HG7K2M'])
  expect(codes('', 'name|desc')).toEqual(['HG7K2M', 'SW2L9C', 'TD3X8B', 'ZZ0000'])
  // The ranks are 0, 1, 4 and, for the unknown `owner`, 5.
  expect(codes('', 'role|asc')).toEqual(['HG7K2M', 'TD3X8B', 'SW2L9C', 'ZZ0000'])
})

it('shows at most twenty cards', () => {
  const many = Array.from({ length: 25 }, (_, index) => ({ center_code: `C${index}`, role: 'admin' }))
  expect(shownCenters(many, '', 'name|asc', String)).toHaveLength(20)
})
