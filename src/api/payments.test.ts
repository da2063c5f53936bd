import { expect, it } from 'vitest'
import { paymentMethodCode, paymentMethodLabel, paymentTypeLabel } from './payments'
import { moveNextPaymentDate, suggestNextPaymentDate } from './payments'

it.each([
  ['2025-01-31', '2025-02-28'],
  ['2024-01-31', '2024-02-29'],
  ['2025-03-31', '2025-04-30'],
  ['2025-12-15', '2026-01-15'],
  ['2025-12-31', '2026-01-31'],
  ['', ''],
  ['2025-xx-01', ''],
])('suggests for a payment from %j the next one on %j', (start, next) =>
  expect(suggestNextPaymentDate(start)).toBe(next),
)

it('comes back to the last day of a month after a February', () => {
  expect(suggestNextPaymentDate('2026-02-28', '2026-01-31')).toBe('2026-03-31')
  expect(suggestNextPaymentDate('2026-02-28', '2026-01-29')).toBe('2026-03-29')
  expect(suggestNextPaymentDate('2026-04-30', '2026-03-31')).toBe('2026-05-31')
  expect(suggestNextPaymentDate('2026-02-27', '2026-01-31')).toBe('2026-03-27')
})

it.each([
  ['2026-01-28', '2026-02-28', '2026-02-22', '2026-03-22'],
  ['2026-01-31', '2026-04-30', '2026-02-05', '2026-05-05'],
  ['2026-02-28', '2026-03-31', '2026-04-05', '2026-05-05'],
  ['2026-02-28', '2026-03-29', '2026-04-05', '2026-05-05'],
  ['2026-01-05', '2026-02-05', '2026-01-31', '2026-02-28'],
  ['2026-01-05', '2026-01-19', '2026-01-12', '2026-01-26'],
  ['', '2026-02-05', '2026-01-12', '2026-02-05'],
  // Back at the recorded start, after another one was typed by mistake.
  ['2026-02-28', '2026-03-31', '2026-02-28', '2026-03-31'],
])('moves a term from %s to %s, begun on %s, to %s', (from, next, to, moved) =>
  expect(moveNextPaymentDate(next, from, to)).toBe(moved),
)

it.each([
  ['현금', 'cash', '현금'],
  [' 계좌이체 ', 'transfer', '계좌이체'],
  ['계좌 이체', '계좌 이체', '계좌 이체'],
  ['  ', null, '-'],
])('keeps the way of payment %j as %j and shows it as %j', (text, code, label) =>
  expect([paymentMethodCode(text), paymentMethodLabel(code)]).toEqual([code, label]),
)

it('returns labels of payment types, and "-" for unknown ones', () => {
  expect(['mixed', 'one_time', 'toString', null].map(paymentTypeLabel)).toEqual(['혼합', '일회성', '-', '-'])
})
