import { dayTime } from '@/api/paymentOrder'
import { PAYMENT_TYPES, type PaymentItem, type PaymentType } from '@/api/payments'
import type { TableColumn } from '@/core/tableTypes'

/** Returns a payment with the values that the list shows, searches and exports. */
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
