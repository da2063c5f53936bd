import { expect, it } from 'vitest'
import { dayInCell } from './dayInCell'

it.each([
  ['2011-04-04', '2011-04-04'],
  ['2011/4/4 10:00', '2011-04-04'],
  ['2011-04-04 오전 12:00:00', '2011-04-04'],
  ['2011. 4. 4.', '2011-04-04'],
  ['2011년 4월 4일', '2011-04-04'],
  ['2011.04.04(월)', '2011-04-04'],
  ['20110404', '2011-04-04'],
  ['25.01.01', '2025-01-01'],
  ['090202', '2009-02-02'],
  // A number that has lost its leading zero.
  ['90202', '2009-02-02'],
  // A year of two digits is the latest one for which the birthday isn't in the future.
  ['260305', '1926-03-05'],
  ['260304', '2026-03-04'],
  ['4/14/2011', '2011-04-14'],
  // Either 4 March or 3 April.
  ['3/4/2011', undefined],
  // 2004-01-01, or a spreadsheet's day count.
  ['40101', undefined],
  // Valid only as a spreadsheet's day count.
  ['37989', '2004-01-03'],
  ['2011-02-30', undefined],
  ['2027-01-01', undefined],
  ['2011-04', undefined],
  ['4월 4일', undefined],
  ['2011', undefined],
  ['미정', undefined],
])('a birthday written "%s" is %s', (text, day) => expect(dayInCell(text, '2026-03-04', true)).toBe(day))

it.each([
  ['27.03.01', '2027-03-01'],
  ['98.03.02', '1998-03-02'],
  ['2226-03-01', undefined],
])('any other day written "%s" is %s', (text, day) => expect(dayInCell(text, '2026-03-04', false)).toBe(day))
