/*
 * Turns the status of a payment or refund into a badge and decides which actions a purchase
 * allows. Both badges share one colour rule and show the raw status if it has no label. Refunding
 * and reconciling each need a capability flag as well as a fitting status, and `refundAmount`
 * checks the sum against what the purchase can still give back.
 */
import type { BillingCapabilities, BillingPayment, BillingRefund } from '@/api/billing'
import { labelIn } from '@/utils/labelIn'

type Badge = { label: string; color: 'success' | 'warning' | 'error' | 'neutral' }
const SUCCESS = ['paid', 'completed']
const OPEN = ['partially_refunded', 'pending', 'processing']
/**
 * A status outside both lists, other than `failed`, is neutral: `refunded`, `cancelled` and
 * `expired` look the same as an unknown one.
 */
const colorOf = (status: string): Badge['color'] =>
  SUCCESS.includes(status)
    ? 'success'
    : OPEN.includes(status)
      ? 'warning'
      : status === 'failed'
        ? 'error'
        : 'neutral'

const PURCHASE_LABELS = {
  paid: '결제 완료',
  partially_refunded: '부분 환불',
  refunded: '전액 환불',
  pending: '확인 중',
  failed: '결제 실패',
  cancelled: '취소',
  expired: '만료',
}
export const purchaseBadge = ({ status }: BillingPayment): Badge => ({
  label: labelIn(PURCHASE_LABELS, status) ?? status,
  color: colorOf(status),
})

const REFUND_LABELS = { completed: '완료', processing: '확인 중', failed: '실패' }
export const refundBadge = ({ status }: BillingRefund): Badge => {
  const label = labelIn(REFUND_LABELS, status)
  // A refund status without a label gets the warning colour, not the neutral one that `colorOf`
  // gives to unknown statuses.
  return { label: label ?? status, color: label ? colorOf(status) : 'warning' }
}

const KINDS = ['credit', 'data_transfer', 'manual']
/** Whether the centre has paid for the entry. */
export const isPurchase = ({ kind, amount }: BillingPayment) => KINDS.includes(kind) && amount > 0

export const canRefund = (purchase: BillingPayment, capabilities: BillingCapabilities) =>
  !!capabilities.can_refund &&
  purchase.kind !== 'manual' &&
  ['paid', 'partially_refunded'].includes(purchase.status) &&
  purchase.refundable_amount > 0
export const canReconcile = (purchase: BillingPayment, capabilities: BillingCapabilities) =>
  !!capabilities.can_reconcile && purchase.kind !== 'manual' && purchase.status === 'pending'

/** Returns the amount to refund, or `undefined` if it is invalid. */
export function refundAmount(purchase: BillingPayment, scope: 'full' | 'partial', typed: number | null) {
  const most = purchase.refundable_amount
  const amount = scope === 'full' ? most : (typed ?? 0)
  // With 30000 refundable, a typed 30001, 0 or 1.5 gives `undefined`. An empty partial amount
  // counts as 0 and fails too, as does a full refund when nothing is left.
  return Number.isInteger(amount) && amount > 0 && amount <= most ? amount : undefined
}
