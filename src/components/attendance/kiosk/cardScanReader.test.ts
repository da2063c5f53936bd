import { expect, it } from 'vitest'
import { createCardScanReader } from './cardScanReader'

/** Returns the result of the last key. Each key is given with the pause before it, in milliseconds. */
function read(...keys: [string, number][]) {
  const reader = createCardScanReader()
  let time = 1000
  return keys.map(([key, pause]) => reader.read(key, (time += pause))).at(-1)
}
const fast = (text: string): [string, number][] => [...text].map((key) => [key, 8])
const enter: [string, number] = ['Enter', 8]

it.each<[string, [string, number][], object | undefined]>([
  ['a card', [...fast('10052'), enter], { number: '10052' }],
  [
    'a card after a half typed number',
    [['7', 0], ['7', 400], ['1', 400], ...fast('005'), enter],
    { number: '1005' },
  ],
  ['another code', [...fast('ab12'), enter], {}],
  ['six digits', [...fast('100520'), enter], {}],
  ['what follows a Shift', [...fast('99'), ['Shift', 8], ...fast('1005'), enter], { number: '1005' }],
  ['too little', [...fast('105'), enter], undefined],
  [
    'a person',
    [
      ['1', 0],
      ['0', 300],
      ['0', 300],
      ['5', 300],
      ['Enter', 300],
    ],
    undefined,
  ],
  ['a late Enter', [...fast('1005'), ['Enter', 101]], undefined],
])('reads %s', (_case, keys, scan) => {
  expect(read(...keys)).toEqual(scan)
})
