import { expect, it } from 'vitest'
import { formatWon, parseWonAmount } from './won'

it.each([
  [null, 0],
  ['', 0],
  ['-', 0],
  ['원', 0],
  ['1,200원', 1_200],
  ['-500', -500],
  ['1-2', 0],
  ['7500.00', 7_500],
  [7_500.9, 7_500],
  [NaN, 0],
])('reads %j as %i won', (value, amount) => expect(parseWonAmount(value)).toBe(amount))

it.each([
  [undefined, '0원'],
  [0, '0원'],
  [12_000, '12,000원'],
  ['1234567.00', '1,234,567원'],
])('writes %j as %s', (value, text) => expect(formatWon(value)).toBe(text))
