import { PAYMENT_TYPES, type PaymentItem, type PaymentType } from '@/api/payments'
import type { TableColumn } from '@/core/tableTypes'
import { momentOf } from '@/utils/dates'

/** Without a readable day 0. */
const dayTime = (value: unknown) => momentOf(String(value ?? '').slice(0, 10)) || 0

/** The later payment has the greater key, compared part by part. */
const orderKey = (item: PaymentItem) => [
  dayTime(item.actual_payment_date),
  momentOf(item.payment_record_created_at) || 0,
  Number(item.payment_record_id) || 0,
  Number(item.id) || 0,
]
function isLater(one: number[], other: number[]) {
  const at = one.findIndex((part, index) => part !== other[index])
  return at >= 0 && one[at]! > other[at]!
}

/**
 * Keys of the items that may be corrected or deleted: the last payment of each lesson. A lesson's single payments are
 * counted apart from those that let somebody attend.
 */
export function latestPaymentIds(items: PaymentItem[]): Set<number> {
  const latest = new Map<string, PaymentItem>()
  for (const item of items) {
    if (!item.lesson_id || !item.payment_type) continue
    const chain = `${item.lesson_id}:${item.payment_type === 'one_time'}`
    const known = latest.get(chain)
    if (!known || isLater(orderKey(item), orderKey(known))) latest.set(chain, item)
  }
  return new Set([...latest.values()].map(({ id }) => Number(id)).filter(Boolean))
}

/** An item as the list shows, finds and exports it. */
export const paymentRow = (item: PaymentItem) => ({
  ...item,
  payment_type: PAYMENT_TYPES[item.payment_type],
  actual_payment_date: item.actual_payment_date?.slice(0, 10),
  applied_start_date: item.applied_start_date?.slice(0, 10),
  next_payment_date: item.next_payment_date?.slice(0, 10),
  count_validity_date: item.count_validity_date?.slice(0, 10),
})
export type PaymentRow = ReturnType<typeof paymentRow>

const ranked = (
  accessorKey: keyof PaymentRow,
  header: string,
  rank: (value: unknown) => number,
): TableColumn<PaymentRow> => ({
  accessorKey,
  header,
  sortable: true,
  sortFunction: (one, other) => rank(one[accessorKey]) - rank(other[accessorKey]),
})
const day = (key: keyof PaymentRow, header: string) => ranked(key, header, dayTime)
const visits = (key: keyof PaymentRow, header: string) => ranked(key, header, (value) => Number(value ?? -1))

const TERMS: Record<PaymentType, TableColumn<PaymentRow>[]> = {
  period: [day('applied_start_date', '적용 시작일'), day('next_payment_date', '다음 납부일')],
  count: [
    visits('initial_count', '등록횟수'),
    visits('remaining_count', '잔여횟수'),
    day('count_validity_date', '유효기간'),
  ],
  one_time: [],
}
export const paymentColumns = (type: PaymentType): TableColumn<PaymentRow>[] => [
  { accessorKey: 'lesson_title', header: '수업명', sortable: true },
  { accessorKey: 'payment_type', header: '유형', sortable: true },
  { ...ranked('amount', '금액', (value) => Number(value ?? 0)), cellType: 'amount' },
  day('actual_payment_date', '납부일'),
  ...TERMS[type],
]
