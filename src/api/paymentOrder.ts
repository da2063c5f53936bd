import { dayOf, timestampOf } from '@/utils/dates'
import type { PaymentItem } from './payments'

/** Returns 0 if the value contains no valid date. */
export const dayTime = (value: unknown) => timestampOf(dayOf(value)) || 0

/** Returns the values by which payments are sorted, the most important first. */
const orderKey = (item: PaymentItem) => [
  dayTime(item.actual_payment_date),
  timestampOf(item.payment_record_created_at) || 0,
  Number(item.payment_record_id) || 0,
  Number(item.id) || 0,
]
function isLater(one: number[], other: number[]) {
  const at = one.findIndex((part, index) => part !== other[index])
  return at >= 0 && one[at]! > other[at]!
}

/** Sorts by payment date, not by when the payments were recorded. */
export const inPaymentOrder = (items: PaymentItem[]) =>
  items.toSorted((one, other) => (isLater(orderKey(one), orderKey(other)) ? 1 : -1))

/** A lesson's one-time payments form a sequence of their own, apart from payments for attendance. */
const chainOf = ({ lesson_id, payment_type }: PaymentItem) => `${lesson_id}:${payment_type === 'one_time'}`

/** Returns the keys of the items that can be corrected or deleted: the last payment of each lesson. */
export function latestPaymentIds(items: PaymentItem[]): Set<number> {
  const latest = new Map<string, PaymentItem>()
  for (const item of items) {
    if (!item.lesson_id || !item.payment_type) continue
    const chain = chainOf(item)
    const known = latest.get(chain)
    if (!known || isLater(orderKey(item), orderKey(known))) latest.set(chain, item)
  }
  return new Set([...latest.values()].map(({ id }) => Number(id)).filter(Boolean))
}

/**
 * Whether the payment was recorded after one with a later date. That is usually a wrong date, such as last year's in January. The
 * payment never counts as the last one, but must remain editable to correct its date.
 */
export const isBackdated = (items: PaymentItem[], item: PaymentItem) =>
  !!item.lesson_id &&
  items.some(
    (other) =>
      chainOf(other) === chainOf(item) &&
      dayTime(other.actual_payment_date) > dayTime(item.actual_payment_date) &&
      timestampOf(other.payment_record_created_at) < timestampOf(item.payment_record_created_at),
  )

/** Whether another payment for the same lesson has come after this one. */
export const isPaidSince = (items: PaymentItem[], id: number | string) =>
  items.some((item) => String(item.id) === String(id)) && !latestPaymentIds(items).has(Number(id))
