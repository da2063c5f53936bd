import { expect, it } from 'vitest'
import type { BillingPayment } from '@/api/billing'
import { canReconcile, canRefund, isPurchase, refundAmount } from './purchases'

const purchase = (changes: Partial<BillingPayment> = {}): BillingPayment => ({
  id: 1,
  kind: 'credit',
  order_name: '크레딧',
  status: 'paid',
  amount: 10_000,
  refundable_amount: 10_000,
  refunded_amount: 0,
  ...changes,
})
const ALL = { can_refund: true, can_reconcile: true }

it('offers refunds and checks only for purchases that allow them', () => {
  expect([purchase(), purchase({ status: 'partially_refunded' })].every((one) => canRefund(one, ALL))).toBe(
    true,
  )
  for (const none of [{ kind: 'manual' }, { refundable_amount: 0 }, { status: 'pending' }])
    expect(canRefund(purchase(none), ALL)).toBe(false)
  expect(canRefund(purchase(), {})).toBe(false)
  expect(canReconcile(purchase({ status: 'pending' }), ALL)).toBe(true)
  expect(canReconcile(purchase({ status: 'pending', kind: 'manual' }), ALL)).toBe(false)
  expect([purchase({ amount: 0 }), purchase({ kind: 'gift' })].some(isPurchase)).toBe(false)
})

it.each([
  ['full', 1, 10_000],
  ['partial', 10_000, 10_000],
  ['partial', 10_001, undefined],
  ['partial', 0, undefined],
  ['partial', 1.5, undefined],
  ['partial', null, undefined],
] as const)('%s refund of %s: %s', (scope, typed, amount) =>
  expect(refundAmount(purchase(), scope, typed)).toBe(amount),
)
