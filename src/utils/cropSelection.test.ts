import { expect, it } from 'vitest'
import { isSelectionInside, keptSelection, wholeSelection } from './cropSelection'

const box = (x: number, y: number, width: number, height: number) => ({ x, y, width, height })
const picture = box(10, 0, 300, 200)

it('selects the whole picture or its middle square', () => {
  expect(wholeSelection(picture, false)).toEqual(picture)
  expect(wholeSelection(picture, true)).toEqual(box(60, 0, 200, 200))
})

it.each([
  ['inside', box(20, 20, 50, 50), true, box(20, 20, 50, 50)],
  ['over an edge', box(290, -5, 50, 50), true, box(260, 0, 50, 50)],
  ['too large', box(0, 0, 400, 400), true, box(10, 0, 200, 200)],
  ['too wide', box(0, 30, 400, 100), false, box(10, 30, 300, 100)],
])('keeps a selection %s', (_where, selection, isSquare, expected) => {
  expect(keptSelection(selection, picture, isSquare)).toEqual(expected)
})

it('allows a pixel of rounding, but no vanishing selection', () => {
  expect(isSelectionInside(box(9, -1, 302, 202), picture)).toBe(true)
  expect(isSelectionInside(box(8.9, 0, 100, 100), picture)).toBe(false)
  expect(isSelectionInside(box(20, 20, 0.5, 20), picture)).toBe(false)
})
