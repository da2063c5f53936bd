import { expect, it } from 'vitest'
import { keptSelection, reachedSelection, wholeSelection } from './cropSelection'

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

it.each([
  ['moved over a corner', box(290, -30, 50, 50), true, box(260, 0, 50, 50)],
  ['pulled by a corner, as a square', box(100, 50, 400, 400), true, box(100, 50, 150, 150)],
  ['pulled by a corner', box(100, 50, 400, 100), false, box(100, 50, 210, 100)],
  ['pulled by the other corner', box(-50, -100, 200, 200), true, box(50, 0, 100, 100)],
  ['pulled by a side, as a square', box(100, -25, 200, 200), true, box(100, 0, 200, 200)],
  ['grown on all sides', box(-100, -150, 450, 450), true, box(25, 0, 200, 200)],
])('lets a selection that is %s go as far as it can', (_how, wanted, isSquare, expected) => {
  expect(reachedSelection(wanted, box(100, 50, 50, 50), picture, isSquare)).toEqual(expected)
})
