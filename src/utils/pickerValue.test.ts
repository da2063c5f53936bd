/*
 * Reads texts, dates and pairs of hours and minutes in each mode and formats them again, then
 * checks ranges between parsed values.
 */
import { expect, it } from 'vitest'
import { formatPickerValue, isPickerValueInRange, parsePickerValue, type PickerInput } from './pickerValue'

// "2024-05-01T10" still has a day but no minutes, so only the date is read. "2024-02-30" passes
// the pattern and fails in `parseDate`, whose error becomes `undefined`.
it.each<[PickerInput, string, string, string]>([
  // Columns: input, then its value as date, as time and as both.
  ['2024-05-01', '2024-05-01', '', '2024-05-01T00:00'],
  [' 2024-05-01T10:05:59Z ', '2024-05-01', '', '2024-05-01T10:05'],
  ['2024-05-01 10:00:59+09:00', '2024-05-01', '', '2024-05-01T10:00'],
  ['2024-05-01T10', '2024-05-01', '', ''],
  ['2024-05-01x', '', '', ''],
  ['2024-02-30', '', '', ''],
  ['2023-13-01 10:00', '', '', ''],
  ['09:00', '', '09:00', ''],
  ['24:00', '', '', ''],
  ['09:00:00', '', '', ''],
  [{ hours: 9, minutes: 5 }, '', '09:05', ''],
  [{ hours: 9.5, minutes: 0 }, '', '', ''],
  [new Date('2024-05-01T23:59:58+09:00'), '2024-05-01', '23:59', '2024-05-01T23:59'],
  [new Date(Number.NaN), '', '', ''],
  ['', '', '', ''],
  [null, '', '', ''],
])('reads %j', (input, ...expected) => {
  const modes = ['date', 'time', 'datetime'] as const
  // An invalid input parses to `undefined`, which formats as '', so '' in a column means rejected.
  expect(modes.map((mode) => formatPickerValue(parsePickerValue(input, mode), mode))).toEqual(expected)
})

it('includes both bounds, and takes a bare day as its midnight', () => {
  const inRange = (value: string, min: string, max: string) => {
    const read = (text: string) => parsePickerValue(text, 'datetime')
    return isPickerValueInRange(read(value), read(min), read(max), 'datetime')
  }
  expect(inRange('2024-05-01T00:00', '2024-05-01', '2024-05-01')).toBe(true)
  // The empty minimum is open. The maximum reads as 2024-05-01T00:00, one minute before the value.
  expect(inRange('2024-05-01T00:01', '', '2024-05-01')).toBe(false)
  // Without a value the answer is false, even if both bounds are open.
  expect(inRange('', '', '')).toBe(false)
})
