import type { PagedListPage } from '@/core/tableTypes'
import { daysBetween, daysLater } from '@/utils/dates'
import { labelIn } from '@/utils/labelIn'
import { listOf, withLists } from '@/utils/listOf'
import type { CardNumber } from './cardNumber'
import { MEMBER_ALERT_TYPES, type MemberKey, type MemberStatus } from './members'
import { request, SERVICE_TIMEOUT } from './request'

/** Types of lesson payments: for a period, for a number of visits, or a single payment. */
export const PAYMENT_TYPES = { period: '기간제', count: '횟수제', one_time: '일회성' } as const
export type PaymentType = keyof typeof PAYMENT_TYPES
/** Payment methods. Other ones are stored as typed. */
export const PAYMENT_METHODS = { cash: '현금', card: '카드', transfer: '계좌이체', etc: '기타' } as const
export type PaymentAlertType = keyof typeof MEMBER_ALERT_TYPES

/** The server returns "mixed" for payments for several lessons. It is never sent. */
export const paymentTypeLabel = (type: unknown) => labelIn({ ...PAYMENT_TYPES, mixed: '혼합' }, type) ?? '-'
export const paymentMethodLabel = (method: unknown) =>
  labelIn(PAYMENT_METHODS, method) ?? (String(method ?? '') || '-')

/** Returns the value that is stored for a chosen or typed payment method. */
export function paymentMethodCode(text: string) {
  const method = text.trim()
  return Object.entries(PAYMENT_METHODS).find(([, label]) => label === method)?.[0] ?? (method || null)
}

/**
 * Returns the next payment date after the first paid day has moved from `from` to `to`. The paid period keeps its length: in
 * months if it was whole months, otherwise in days.
 */
export function moveNextPaymentDate(next: string, from: string, to: string): string {
  const days = daysBetween(from, next)
  if (days === undefined || !to || to === from) return next
  const after = (start: string, months: number) => {
    let month = start
    for (let count = 0; count < months; count++) month = suggestNextPaymentDate(month, start)
    return month
  }
  const months = Math.round(days / DAYS_OF_MONTH)
  // A member who pays on the 29th, 30th or 31st pays on 28 February, and then on the usual day again.
  const isWhole = after(from, months) === next || (isLastOfMonth(from) && dayOfMonth(next) > dayOfMonth(from))
  return months > 0 && isWhole ? after(to, months) : daysLater(to, days)
}
const DAYS_OF_MONTH = 30.4
const dayOfMonth = (day: string) => Number(day.slice('YYYY-MM-'.length))
const isLastOfMonth = (day: string) => daysLater(day, 1).endsWith('-01')

const lastOfMonth = (year: number, month: number) => new Date(Date.UTC(year, month, 0)).getUTCDate()
/**
 * Returns the same day of the next month, or that month's last day; '' for an invalid date. `before` is the first day of the
 * previous paid period: if that was 31 January, 28 February is followed by 31 March.
 */
export function suggestNextPaymentDate(start: string, before = ''): string {
  const [year, month, day] = start.split('-').map(Number)
  if (!year || !month || !day) return ''
  const isLast = day === lastOfMonth(year, month)
  const usual = isLast ? Math.max(day, dayOfMonth(before)) : day
  const next = Math.min(usual, lastOfMonth(year, month + 1))
  return new Date(Date.UTC(year, month, next)).toISOString().slice(0, 10)
}

/** Request values of one lesson. Fields that its type doesn't use are `null`. */
export interface PaymentItemValues {
  lesson_id: number
  payment_type: PaymentType
  /** Amount in won. Left out if the server hides it from this user and the user hasn't entered one. */
  amount?: number
  /** For `period`: the first paid day, and the next payment date. */
  applied_start_date: string | null
  next_payment_date: string | null
  /** For `count`: number of visits, last day to use them, and the remaining number at which a reminder is sent. */
  initial_count: number | null
  count_validity_date: string | null
  alert_when_remaining_count: number | null
  /** Remaining visits as corrected by the user, always with a reason. `null`: no correction. */
  final_remaining_count: number | null
  adjust_reason: string | null
  alert_type: PaymentAlertType
  /** 1 to 30. */
  alert_before_days: number | null
}
/** One payment that a centre has received from a member: an item for each lesson. */
export interface Payment {
  member: string
  payment_method: string | null
  actual_payment_date: string | null
  memo: string | null
  lesson_items: PaymentItemValues[]
}

/** One lesson of a received payment. Dates begin with "YYYY-MM-DD". */
export interface PaymentItem extends Partial<Omit<PaymentItemValues, 'lesson_id' | 'amount'>> {
  id: number
  payment_type: PaymentType
  lesson_id?: number | null
  lesson_title?: string
  member_name?: string
  amount?: number | null
  actual_payment_date?: string | null
  payment_method?: string | null
  memo?: string | null
  /** Visits that are left now. */
  remaining_count?: number | null
  /** True only for the member's last payment for this lesson. For others, `latest_block_reason` is a sentence to show. */
  can_edit_latest?: boolean
  can_delete_latest?: boolean
  latest_block_reason?: string
  /** The payment that holds the item. */
  payment_record_id?: number
  payment_record_created_at?: string
}
export type PaymentRecord = Partial<Omit<Payment, 'member' | 'lesson_items'>> & {
  member: MemberKey
  payment_details: PaymentItem[]
}

export async function listMemberPayments(center: string, memberId: MemberKey, signal?: AbortSignal) {
  const path = `/payment/details/by-member/${encodeURIComponent(memberId)}/`
  return listOf<PaymentItem>(await request.get(center, path, { signal }))
}

const recordPath = (id: number | string) => `/payment/records/${encodeURIComponent(id)}/`
export const createPayment = (center: string, payment: Payment) =>
  request.post<{ id?: number }>(center, '/payment/records/create/', payment)
export async function readPayment(center: string, id: number | string, signal?: AbortSignal) {
  const answer = await request.get<PaymentRecord>(center, recordPath(id), { signal })
  return withLists(answer, 'payment_details') as PaymentRecord
}
/** Replaces the payment: `payment` must contain all its items. */
export const changePayment = (center: string, id: number | string, payment: Payment) =>
  request.put<unknown>(center, recordPath(id), payment)

const itemPath = (id: number | string) => `/payment/details/${encodeURIComponent(id)}/`
export const readPaymentItem = (center: string, id: number | string, signal?: AbortSignal) =>
  request.get<PaymentItem>(center, itemPath(id), { signal })

/** Fields that can be corrected in a single item. */
export type PaymentItemCorrection = Pick<
  PaymentItemValues,
  | 'amount'
  | 'initial_count'
  | 'count_validity_date'
  | 'applied_start_date'
  | 'next_payment_date'
  | 'alert_before_days'
  | 'alert_when_remaining_count'
  | 'alert_type'
> & { memo: string }
export const changePaymentItem = (
  center: string,
  id: number | string,
  values: Partial<PaymentItemCorrection>,
) => request.patch<unknown>(center, itemPath(id), values)
export const deletePaymentItem = (center: string, id: number | string) => request.delete(center, itemPath(id))

/** The last payment of one type that a member made for a lesson. Dates begin with "YYYY-MM-DD". */
export interface PaymentListRow {
  id?: number | string
  /** The member's key. */
  member_pk?: number | null
  member_id?: CardNumber
  member_name?: string
  member_status?: MemberStatus
  member_tel?: string
  member_photo_url?: string
  lesson_id?: number | null
  lesson_title?: string
  payment_detail_id?: number | null
  payment_record_id?: number | null
  payment_type?: PaymentType
  total_amount?: number | null
  actual_payment_date?: string | null
  applied_start_date?: string | null
  next_payment_date?: string | null
  count_validity_date?: string | null
  initial_count?: number | null
  remaining_count?: number | null
  /** Set if the payment was made through an invoice. State "C": the payment was cancelled. */
  payssam_invoice_id?: number | null
  payssam_state?: string
}
/** Path for `usePagedList`, with the parameters `payment_type` and `latest`. */
export const PAYMENT_LIST = '/payment/records/'

/** Somebody whose payment for a lesson has run out or soon will. */
export interface DelinquentEntry {
  id?: number | string
  payment_detail_id?: number | null
  detail_id?: number | null
  /** The member's key. Responses use any of these names. */
  member_pk?: number | null
  member?: number | null
  member_id_pk?: number | null
  member_display_id?: CardNumber
  member_id?: CardNumber
  member_name?: string
  name?: string
  member_status?: MemberStatus
  status?: MemberStatus
  member_tel?: string
  tel?: string
  /** The member's last day at the centre. */
  end_day?: string | null
  photo_url?: string
  member_photo_url?: string
  lesson_id?: number | null
  lesson_title?: string
  payment_type?: PaymentType
  amount?: number | null
  next_payment_date?: string | null
  count_validity_date?: string | null
  remaining_count?: number | null
}
/** `low_count`: number of people with 1 to 3 visits left, regardless of the search. */
export type DelinquentPage = PagedListPage<DelinquentEntry> & { low_count?: number }
/** Path for `usePagedList`, with the parameters `payment_type` and `member_status`. */
export const DELINQUENT_LIST = '/payment/delinquent/'
/** Returns all pages of `DELINQUENT_LIST` at once. */
export async function listDelinquents(center: string, filters: object, signal?: AbortSignal) {
  const params = { paged: 1, page: 1, page_size: -1, ...filters }
  return (await request.getLong<DelinquentPage>(center, DELINQUENT_LIST, { params, signal })).results
}

export interface AlertAnswer {
  success?: boolean
  /** Nothing was sent because of the centre's or the member's settings. */
  skipped?: boolean
  message?: string
}
/** Asks a member to pay for the lesson of this item. */
export const sendPaymentRequest = (center: string, itemId: number | string) =>
  request.post<AlertAnswer>(
    center,
    '/notification/send-warning/',
    { payment_detail_id: itemId },
    { timeout: SERVICE_TIMEOUT },
  )

export interface PaymentCompleteAnswer {
  result?: { success?: boolean; skipped?: boolean; reason?: string }
  detail?: string
}
/** Tells a member that the payment has been received. */
export const sendPaymentComplete = (center: string, recordId: number | string) =>
  request.post<PaymentCompleteAnswer>(
    center,
    '/notification/send-payment-complete/',
    { payment_record_id: recordId },
    { timeout: SERVICE_TIMEOUT },
  )

/** Payments of this month until today, compared with the same days of last month. */
export interface PaymentComparison {
  current_total?: number
  current_count?: number
  previous_total?: number
  previous_count?: number
  current_start?: string
  current_end?: string
  previous_start?: string
  previous_end?: string
}
/** Each list of labels has a list of values in the same order. */
export interface PaymentStatistics {
  month_labels?: string[]
  month_totals?: number[]
  daily_labels?: string[]
  daily_counts?: number[]
  lesson_labels?: string[]
  lesson_values?: number[]
  method_labels?: string[]
  method_values?: number[]
  type_labels?: string[]
  type_values?: number[]
  record_count?: number
  unique_member_count?: number
  average_payment_amount?: number
  period_start?: string
  period_end?: string
  comparison?: PaymentComparison | null
}
export const readPaymentStatistics = (center: string | undefined, signal?: AbortSignal) =>
  request.get<PaymentStatistics>(center, '/payment/dashboard/', { params: { include_targets: '0' }, signal })

/** A member whose payment or new registration needs attention. The member's data is in `member` or in the row itself. */
export interface PaymentTarget {
  id?: number | string
  payment_detail_id?: number
  member?: PaymentTargetMember | null
  /** The member's key. */
  member_pk?: number
  member_id?: CardNumber
  member_name?: string
  name?: string
  photo_url?: string
  tel?: string
  member_tel?: string
  phone?: string
  tel_relation?: string
  relation?: string
  lesson_id?: number
  lesson_title?: string
  lesson?: { title?: string }
  payment_type?: PaymentType
  payment_type_label?: string
  remaining_count?: number | null
  /** "count_exhausted", or another reason. */
  overdue_kind?: string
  reason_text?: string
  badge?: string
  date?: string | null
  next_payment_date?: string | null
  count_validity_date?: string | null
}
type PaymentTargetMember = Pick<
  PaymentTarget,
  'name' | 'photo_url' | 'tel' | 'tel_relation' | 'relation' | 'member_id'
> & { id?: number }
export const listPaymentTargets = async (center: string, signal?: AbortSignal) => {
  const { payment_targets } = await request.get<{ payment_targets?: PaymentTarget[] }>(
    center,
    '/payment/dashboard/',
    { signal },
  )
  return Array.isArray(payment_targets) ? payment_targets : []
}

/** One change of one field of a payment. */
export interface PaymentAuditLogEntry {
  id?: number
  member_name?: string
  /** A field's name, "created" or "deleted". */
  changed_field?: string
  old_value?: string | number | boolean | null
  new_value?: string | number | boolean | null
  note?: string | null
  changed_by_name?: string
  changed_at?: string
}
export const listPaymentChanges = async (center: string, signal?: AbortSignal) =>
  listOf<PaymentAuditLogEntry>(await request.get(center, '/payment/audit-logs/', { signal }))
