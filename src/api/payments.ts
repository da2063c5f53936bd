import { listOf } from '@/utils/listOf'
import type { MemberKey } from './members'
import { request } from './request'

/** What a lesson was paid for: a time, a number of visits, or something once. */
export const PAYMENT_TYPES = { period: '기간제', count: '횟수제', one_time: '일회성' } as const
export type PaymentType = keyof typeof PAYMENT_TYPES

/** One lesson of a received payment. Dates begin with "YYYY-MM-DD". */
export interface PaymentItem {
  id: number
  payment_type: PaymentType
  lesson_id?: number | null
  lesson_title?: string
  member_name?: string
  /** Won. */
  amount?: number | null
  actual_payment_date?: string | null
  /** Of `period`: the first day paid for, and the day of the next payment. */
  applied_start_date?: string | null
  next_payment_date?: string | null
  /** Of `count`: visits bought and left, and the last day to use them. */
  initial_count?: number | null
  remaining_count?: number | null
  count_validity_date?: string | null
  /** The payment that holds the item. */
  payment_record_id?: number
  payment_record_created_at?: string
}

export async function listMemberPayments(center: string, memberId: MemberKey, signal?: AbortSignal) {
  const path = `/payment/details/by-member/${encodeURIComponent(memberId)}/`
  return listOf<PaymentItem>(await request.get(center, path, { signal }))
}

export const deletePaymentItem = (center: string, id: PaymentItem['id']) =>
  request.delete(center, `/payment/details/${encodeURIComponent(id)}/`)
