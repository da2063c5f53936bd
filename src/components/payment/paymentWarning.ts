import type { MemberKey } from '@/api/members'

/** Somebody who is asked to pay for a lesson. */
export interface PaymentWarningItem {
  /** Of the list's row. */
  id: number | string
  payment_detail_id: number | string
  /** The member's key. */
  member?: MemberKey
  member_name: string
  lesson_title: string
}
/** What became of one request. "unknown": it may have been sent. */
export interface PaymentWarningOutcome {
  id: PaymentWarningItem['id']
  status: 'success' | 'skipped' | 'failed' | 'unknown'
  label: string
  message: string
}
