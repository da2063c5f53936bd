/*
 * Checks the month arithmetic across both ends of a year and for February with 28 and 29 days.
 */
import { expect, it } from 'vitest'
import { reportMonthPeriod } from './period'

// March 31 with an offset of -1 gives February, because the day of the month is ignored.
it.each([
  ['2025-01-15', -1, '12월 회원 리포트', '2024-12-01', '2024-12-31'],
  ['2024-02-10', 0, '2월 회원 리포트', '2024-02-01', '2024-02-29'],
  ['2025-03-31', -1, '2월 회원 리포트', '2025-02-01', '2025-02-28'],
  ['2025-12-31', 1, '1월 회원 리포트', '2026-01-01', '2026-01-31'],
])('returns a whole month for %s with an offset of %i', (today, offset, title, start, end) => {
  expect(reportMonthPeriod(today, offset)).toEqual({ title, start, end })
})
