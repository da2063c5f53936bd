import type { BillingPayment, BillingRefund, DataTransferRequest } from '../../src/api/billing'
import { table } from '../core/store'

const KINDS = [
  ['크레딧 10,000', 'credit', 11_000],
  ['크레딧 50,000', 'credit', 55_000],
  ['연간 이용권', 'manual', 330_000],
] as const
const STATUSES = ['paid', 'pending', 'partially_refunded', 'refunded', 'failed', 'cancelled', 'expired']

/** The centre's purchases from the service, newest first. The second centre has none. */
export const purchases = table<BillingPayment>('purchases', (make) =>
  make.center === 'B2'
    ? []
    : make.list(23, (id) => {
        const [order_name, kind, amount] = KINDS[id % KINDS.length]!
        const status = STATUSES[(id - 1) % STATUSES.length]!
        const refunded_amount = status === 'refunded' ? amount : status === 'partially_refunded' ? 5_000 : 0
        const isPaid = ['paid', 'partially_refunded'].includes(status)
        return {
          id,
          kind,
          order_name,
          status,
          amount,
          refunded_amount,
          refundable_amount: isPaid && id < 15 ? amount - refunded_amount : 0,
          paid_at: isPaid || refunded_amount ? `${make.day(-id * 9)}T02:30:00Z` : null,
          created_at: `${make.day(-id * 9)}T02:28:00Z`,
          receipt_url: isPaid ? 'https://example.com/receipt' : '',
          provider_transaction_id: status === 'pending' ? `receipt-${id}` : null,
        }
      }),
)

/** Refunds, newest first: one being processed, one failed, the others completed. */
export const refunds = table<BillingRefund>('refunds', (make) => {
  const paidBack = make.rows(purchases).rows.filter(({ refunded_amount }) => refunded_amount)
  const refund = (purchase: BillingPayment, status: string, amount: number): Omit<BillingRefund, 'id'> => {
    const time = purchase.paid_at!.replace('02:30', '05:00')
    const completed_at = status === 'completed' ? time : null
    return { amount, reason: '잘못 결제했습니다.', status, completed_at, created_at: time }
  }
  return [
    ...paidBack
      .slice(0, 1)
      .flatMap((one) => ['processing', 'failed'].map((state) => refund(one, state, 1_000))),
    ...paidBack.map((one) => refund(one, 'completed', Number(one.refunded_amount))),
  ].map((row, at) => ({ ...row, id: at + 1 }))
})

/** A centre's order to have its member data transferred, and the payments prepared for it. */
export const transfers = table<DataTransferRequest & { id: number }>('data transfers')
export const orders = table<{ id: number; payment_id: string }>('orders')
