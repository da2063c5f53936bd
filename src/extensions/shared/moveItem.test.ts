/*
 * Swaps twice at index 1, up and then down, carrying 가 to the end.
 */
import { expect, it } from 'vitest'
import { moveItem } from './moveItem'

it('swaps an item with its neighbour', () => {
  const list = ['가', '나', '다']
  moveItem(list, 1, -1)
  moveItem(list, 1, 1)
  expect(list).toEqual(['나', '다', '가'])
})
