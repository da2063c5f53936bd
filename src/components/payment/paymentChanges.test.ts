import { expect, it } from 'vitest'
import { compareChangeValues, paymentChangeRows, paymentChangeValue } from './paymentChanges'

it.each([
  ['is_paid', 'False', '미완료'],
  ['is_paid', 1, '완료'],
  ['is_paid', null, '-'],
  ['memo', 'created', '생성'],
  ['payment_type', 'mixed', '혼합'],
  ['payment_type', 'constructor', 'constructor'],
  ['transport_alert_type', 'kakao', '알림톡'],
  ['amount', 50000, '50,000'],
  ['amount', '-55000.5', '-55,000.5'],
  ['next_payment_date', '2026-03-01', '2026-03-01'],
  ['memo', '01012345678', '01012345678'],
  ['memo', '   ', '-'],
  ['payment_method', '1004', '1004'],
  ['payment_method', 'cash', '현금'],
  ['lesson', 'None', '-'],
])('%s: %s reads %s', (field, value, text) => expect(paymentChangeValue(field, value)).toBe(text))

it('names fields, and shows times by the clock in Korea', () => {
  expect(
    paymentChangeRows([
      { id: 7, changed_field: 'amount', changed_at: '2026-03-01T15:00:05Z', note: '잔여 보정: 결석' },
      { changed_field: 'new_field', changed_at: '어제' },
      {},
    ]),
  ).toMatchObject([
    { id: 7, changed_field: '납부 금액', changed_at: '2026-03-02 00:00:05', note: '잔여 보정: 결석' },
    { id: '어제-1', changed_field: 'new_field', changed_at: '어제', member_name: '-' },
    { id: 'audit-2', changed_field: '-', changed_at: '-', note: '-' },
  ])
})

it('sorts amounts by their size, before words', () => {
  const values = ['2026-03-01', '1,000,000', '90,000', '-', '-5,000', '완료']
  expect(values.sort(compareChangeValues).slice(0, 3)).toEqual(['-5,000', '90,000', '1,000,000'])
})
