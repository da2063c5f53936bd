import { expect, it } from 'vitest'
import type { PaymentItem } from '@/api/payments'
import { sortTableRows } from '@/utils/tableRows'
import { latestPaymentIds } from '@/api/paymentOrder'
import { paymentColumns, paymentRow } from './paymentHistory'

const item = (id: number, day: string, more: Partial<PaymentItem> = {}): PaymentItem => ({
  id,
  payment_type: 'period',
  lesson_id: 1,
  actual_payment_date: day,
  ...more,
})

it.each<[string, PaymentItem[], number[]]>([
  [
    'a ticket older than the monthly payment, beside a single payment',
    [
      item(3, '2026-02-01', { payment_type: 'count' }),
      item(1, '2026-03-01'),
      item(2, '2026-01-01', { payment_type: 'one_time' }),
    ],
    [1, 2],
  ],
  ['each lesson for itself', [item(1, '2026-03-01'), item(2, '2026-01-01', { lesson_id: 2 })], [1, 2]],
  [
    'on one day the payment recorded later',
    [
      item(2, '2026-03-01', { payment_record_created_at: '2026-03-01T09:00:00+09:00' }),
      item(1, '2026-03-01T23:00:00', { payment_record_created_at: '2026-03-01T01:00:00Z' }),
    ],
    [1],
  ],
  [
    'recorded together, the greater payment, then the greater item',
    [
      item(8, '2026-03-01', { payment_record_id: 4 }),
      item(5, '2026-03-01', { payment_record_id: 10 }),
      item(6, '2026-03-01', { payment_record_id: 10 }),
    ],
    [6],
  ],
  ['an unreadable day as the oldest', [item(9, 'soon'), item(1, '2001-01-01')], [1]],
  ['nothing without a lesson', [item(1, '2026-03-01', { lesson_id: null })], []],
])('finds the latest payments: %s', (_case, items, latest) => {
  expect([...latestPaymentIds(items)]).toEqual(latest)
})

it('sorts missing days and counts as the lowest', () => {
  const rows = [
    item(1, '2026-03-01', { remaining_count: 3, count_validity_date: '2026-04-01' }),
    item(2, '2026-03-01', { remaining_count: 0 }),
    item(3, '2026-03-01', { count_validity_date: '2026-03-09T00:00:00' }),
  ].map(paymentRow)
  const order = (key: string) => {
    const column = paymentColumns('count').find(({ accessorKey }) => accessorKey === key)!
    return sortTableRows(rows, column, false).map(({ id }) => id)
  }
  expect([order('remaining_count'), order('count_validity_date')]).toEqual([
    [3, 2, 1],
    [2, 3, 1],
  ])
})
