/*
 * Pins how numbers, digits and Korean units are read as won, and how amounts are shown.
 */
import { expect, it } from 'vitest'
import { formatWon, parseWonAmount } from './won'

// "백만원" has no digit: an empty count is 1, so 1 × 100 × 10,000 gives 1,000,000.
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
  ['15만원', 150_000],
  ['3만 5천원', 35_000],
  ['250만', 2_500_000],
  ['1억 2,000만원', 120_000_000],
  ['2.5천만 원', 25_000_000],
  ['15만 5,500', 155_500],
  ['백만원', 1_000_000],
  ['200만~300만원', 0],
])('reads %j as %i won', (value, amount) => expect(parseWonAmount(value)).toBe(amount))

it.each([
  [undefined, '0원'],
  [0, '0원'],
  [12_000, '12,000원'],
  ['1234567.00', '1,234,567원'],
])('writes %j as %s', (value, text) => expect(formatWon(value)).toBe(text))
