import { expect, it } from 'vitest'
import { isGatheredEarly, reportMonthPeriod } from './period'

it.each([
  ['2025-01-15', -1, '12월 회원 리포트', '2024-12-01', '2024-12-31'],
  ['2024-02-10', 0, '2월 회원 리포트', '2024-02-01', '2024-02-29'],
  ['2025-03-31', -1, '2월 회원 리포트', '2025-02-01', '2025-02-28'],
  ['2025-12-31', 1, '1월 회원 리포트', '2026-01-01', '2026-01-31'],
])('%s and %i months make a whole month', (today, offset, title, start, end) => {
  expect(reportMonthPeriod(today, offset)).toEqual({ title, start, end })
})

it.each([
  ['on the first day, published on the last', '2026-03-01T01:00:00Z', '2026-03-31', true],
  ['on the last day, published a day later', '2026-03-31T09:00:00Z', '2026-04-01', true],
  ['on the day of publishing, within the period', '2026-03-31T09:00:00Z', '2026-03-31', false],
  // In Korea it is April by then.
  ['after the end', '2026-03-31T15:30:00Z', '2026-04-05', false],
])('knows whether records may be missing that were gathered %s', (_when, collectedAt, today, isEarly) => {
  expect(isGatheredEarly(collectedAt, '2026-03-31', today)).toBe(isEarly)
})
