import { expect, it } from 'vitest'
import { coverageText, formatStatisticValue, isReportMonth, paymentComparison } from './monthlyFigures'

it.each([
  [1250000, '1,250,000'],
  ['1250000', '1,250,000'],
  [0, '0'],
  [null, '—'],
  [undefined, '—'],
  ['', '—'],
  ['many', '—'],
])('the figure %j reads %s', (value, text) => expect(formatStatisticValue(value)).toBe(text))

it.each([
  ['0001-12', false],
  ['0002-01', true],
  ['2026-03', true],
  ['2026-04', false],
  ['2025-13', false],
  ['2025-3', false],
  ['', false],
])('in March 2026, month "%s" is available: %s', (month, can) =>
  expect(isReportMonth(month, '2026-03')).toBe(can),
)

const period = {
  month: '2026-03',
  start: '2026-03-01',
  end: '2026-03-18',
  trend_start: '2025-04-01',
  as_of: '2026-03-18',
  previous_start: '2026-02-01',
  previous_end: '2026-02-18',
}
it.each([
  [90000, 100000, '-10,000원', '-10.0%'],
  [150000, 100000, '+50,000원', '+50.0%'],
  [100000, 100000, '0원', '+0.0%'],
  [100000, 0, '+100,000원', '전월 0원 · 증감률 없음'],
  [100000, -50000, '+150,000원', '+300.0%'],
  [100000, undefined, '—원', '—'],
  [null, 100000, '—원', '—'],
])('%j after %j is %s, %s', (total, previous_total, difference, percent) =>
  expect(paymentComparison({ period, summary: { total, previous_total }, trend: [] })).toEqual({
    period: '전월 2026-02-01 ~ 2026-02-18',
    difference,
    percent,
  }),
)

it('distinguishes the current month from a complete one', () => {
  expect(coverageText(period)).toBe('3월 · 오늘까지')
  expect(coverageText({ ...period, as_of: '2026-04-01' })).toBe('3월 · 월 전체')
})
