/*
 * Checks windows in the middle, at both ends and with too few pages: page 10 of 10 with five
 * buttons starts at min(8, 6) = 6.
 */
import { expect, it } from 'vitest'
import { pageWindow } from './pageWindow'

it.each([
  [6, 10, 5, [4, 5, 6, 7, 8]],
  [6, 10, 3, [5, 6, 7]],
  [1, 10, 5, [1, 2, 3, 4, 5]],
  [10, 10, 5, [6, 7, 8, 9, 10]],
  [2, 2, 5, [1, 2]],
])('on page %i of %i, %i buttons show %o', (page, pages, width, shown) =>
  expect(pageWindow(page, pages, width)).toEqual(shown),
)
