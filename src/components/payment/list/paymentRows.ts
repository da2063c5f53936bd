import type { PaymentListRow, PaymentType } from '@/api/payments'
import type { TableColumn } from '@/core/tableTypes'
import { dayOf, daysBetween, todayInSeoul } from '@/utils/dates'
import { formatWon } from '@/utils/won'

export type PaymentRiskLevel = 'danger' | 'warn' | 'normal'
export type PaymentRow = ReturnType<typeof paymentRow>

/** Returns how soon a payment runs out. */
export function paymentRisk(row: PaymentListRow, today = todayInSeoul()): PaymentRiskLevel {
  if (row.payment_type === 'period') {
    const days = daysBetween(today, row.next_payment_date)
    if (days === undefined || days > 7) return 'normal'
    return days < 0 ? 'danger' : 'warn'
  }
  if (row.payment_type !== 'count') return 'normal'
  const left = row.remaining_count == null ? Infinity : Number(row.remaining_count)
  if (left <= 0 || daysBetween(today, row.count_validity_date)! < 0) return 'danger'
  return left <= 3 ? 'warn' : 'normal'
}
export const RISK_CLASSES: Record<PaymentRiskLevel, string> = {
  danger: 'font-bold text-error',
  warn: 'font-bold text-info',
  normal: '',
}

/** Converts a payment to a row. `position` identifies rows for which the server sends no id. */
export function paymentRow(row: PaymentListRow, position: number, memberTitle: string) {
  const { payment_type = 'period', payment_detail_id, payment_record_id } = row
  const key = payment_detail_id ?? payment_record_id ?? position
  const whole = { ...row, payment_type }
  return {
    ...whole,
    id: row.id ?? `${payment_type}-${key}`,
    member_name: row.member_name || memberTitle,
    tel: row.member_tel ?? '',
    photo_url: row.member_photo_url ?? '',
    photo: row.member_photo_url ?? '',
    /** Id of the payment if it can be corrected or deleted here. Payments by bill can't. */
    correctable: row.payssam_invoice_id ? undefined : (payment_detail_id ?? undefined),
    actual_payment_date: dayOf(row.actual_payment_date),
    applied_start_date: dayOf(row.applied_start_date),
    next_payment_date: dayOf(row.next_payment_date),
    count_validity_date: dayOf(row.count_validity_date),
    _risk_level: paymentRisk(whole),
  }
}

const date = (accessorKey: string, header: string, mobileSecondary = false): TableColumn => ({
  accessorKey,
  header,
  sortable: true,
  mobileSecondary,
  yieldsPlace: mobileSecondary,
})

/** The money was refunded. The payment stays in the list until an employee has entered the remaining visits. */
export const isPaidBack = ({ payssam_state }: PaymentListRow) => payssam_state === 'C'

/** Columns for a type of payment. */
export const paymentListColumns = (type: PaymentType): TableColumn[] => [
  { accessorKey: 'photo_url', header: '사진', cellType: 'photo' },
  {
    accessorKey: 'member_name',
    header: '이름',
    cellType: 'name',
    identityPhotoKey: 'photo_url',
    sortable: true,
  },
  { accessorKey: 'member_id', header: '회원번호', defaultVisible: false },
  { accessorKey: 'lesson_title', header: '수업', sortable: true, hideInCard: true },
  {
    accessorKey: 'total_amount',
    header: '금액',
    cellType: 'amount',
    sortable: true,
    // Export a refunded payment as text: spreadsheets leave texts out of sums.
    exportValue: (row) =>
      isPaidBack(row) ? `${formatWon(row.total_amount)} 결제 취소` : (row.total_amount ?? 0),
  },
  date('actual_payment_date', '납부일', type !== 'one_time'),
  ...(type === 'period'
    ? [date('applied_start_date', '적용 시작일', true), date('next_payment_date', '다음 납부일')]
    : []),
  ...(type === 'count'
    ? [
        { accessorKey: 'initial_count', header: '등록 횟수', sortable: true },
        { accessorKey: 'remaining_count', header: '잔여 횟수', sortable: true },
        date('count_validity_date', '유효기간'),
      ]
    : []),
  { accessorKey: 'actions', header: '관리', cellType: 'actions' },
]
