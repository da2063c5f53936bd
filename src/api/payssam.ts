import type { PagedListPage } from '@/core/tableTypes'
import { listOf } from '@/utils/listOf'
import type { Payment, PaymentType } from './payments'
import { request, SERVICE_TIMEOUT, type RequestOptions } from './request'

/** A centre's connection to the bill service. */
export interface PayssamConnection {
  /** False where the service cannot be used at all. */
  available: boolean
  can_manage: boolean
  requested: boolean
  enabled: boolean
  /** Letter for the state of the service's review of the business. Empty: no review. */
  review_status: string
  /** Whether new bills can be sent now. */
  active: boolean
  /** "sandbox": the service's test environment. */
  environment: string
  company_name?: string
  has_history: boolean
}
const CONNECTION = '/payment/payssam/connection/'

export const readPayssamConnection = (center: string, signal?: AbortSignal) =>
  request.get<PayssamConnection>(center, CONNECTION, { signal })

/** Returns the address where the centre signs up or logs in and chooses its business. */
export async function applyForPayssam(center: string, businessNumber: string) {
  const body = { action: 'apply', ...(businessNumber && { business_number: businessNumber }) }
  return (await request.post<{ url?: string }>(center, CONNECTION, body)).url
}

/** "refresh": the server asks the service how the review stands. */
export const changePayssamConnection = (center: string, action: 'refresh' | 'disconnect') =>
  request.post<PayssamConnection>(center, CONNECTION, { action })

/** States of a bill at the service. */
export const payssamStateLabels = {
  draft: '발송 준비',
  W: '결제 대기',
  F: '결제 완료',
  C: '결제 취소',
  D: '청구 파기',
  unknown: '발송 결과 확인 필요',
  failed: '발송 거절',
} as const
/** Whether the bill's payment is in the centre's own records. */
export const payssamPostingLabels = {
  pending: '납부 전',
  posted: '납부 반영 완료',
  reversed: '취소 반영 완료',
  review: '수납 조정 확인 필요',
} as const
export const payssamActionLabels = {
  send: 'TALK 발송',
  resend: 'TALK 재발송',
  cancel: '결제 취소',
  destroy: '청구 파기',
} as const
export const payssamOperationLabels = {
  pending: '처리 중',
  success: '요청 성공',
  unknown: '결과 확인 필요',
  failed: '요청 거절',
  reconciled: '원장 확인 완료',
} as const
type PayssamState = keyof typeof payssamStateLabels
type PayssamPosting = keyof typeof payssamPostingLabels
export type PayssamAction = keyof typeof payssamActionLabels
type PayssamOperationStatus = keyof typeof payssamOperationLabels

/** A bill that a guardian pays by phone. Amounts are in won. Statuses may have values that this client doesn't know. */
export interface PayssamInvoice {
  id: number
  member_name: string
  amount: number
  /** Reason for the bill, as shown to the guardian. */
  product_name: string
  state: PayssamState
  posting_status: PayssamPosting
  environment: string
  connection_enabled: boolean
  /** Message to display if something is wrong with the bill. */
  issue?: string | null
  bill_id: string
  phone: string
  checked_at?: string | null
  approval_number?: string | null
  memo?: string | null
  created_at: string
  lines: PayssamInvoiceLine[]
  operations: { action: PayssamAction; status: PayssamOperationStatus; created_at: string }[]
  /** A cancelled payment that must be removed from the records by hand. */
  cancellation_review: { revision: number; rows: PayssamReviewRow[] } | null
}
export interface PayssamInvoiceLine {
  lesson_id: number
  lesson_title: string
  amount: number
  payment_type: PaymentType
  applied_start_date?: string | null
  next_payment_date?: string | null
  initial_count?: number | null
}
interface PayssamReviewRow {
  lesson_id: number
  lesson_title: string
  /** Whether the member has another pass for the lesson. The user must then enter how many visits are left. */
  requires_remaining: boolean
  target_remaining: number
}

const PAYSSAM_INVOICES = '/payment/payssam/invoices/'
const invoicePath = (id: number | string) => `${PAYSSAM_INVOICES}${encodeURIComponent(id)}/`

/** `params`: page, page size and order. */
export const listPayssamInvoices = (center: string, params: object, signal?: AbortSignal) =>
  request.get<PagedListPage<PayssamInvoice>>(center, PAYSSAM_INVOICES, { params, signal })

/** Returns the bill that a request without a response has created under this key. */
export async function findPayssamInvoice(center: string, request_key: string, signal?: AbortSignal) {
  const answer = await request.get(center, PAYSSAM_INVOICES, { params: { request_key }, signal })
  return listOf<PayssamInvoice>(answer)[0]
}

/** Keep the key until the server has responded: it doesn't send a second bill for the same key. */
export type PayssamInvoiceRequest = Payment & { phone: string; product_name: string; request_key: string }
export const createPayssamInvoice = (center: string, invoice: PayssamInvoiceRequest) =>
  request.post<{ id: number }>(center, PAYSSAM_INVOICES, invoice, { timeout: SERVICE_TIMEOUT })

/** Returns the whole bill. Set `skipProgress` in `options` for requests in the background. */
export const readPayssamInvoice = (center: string, id: number | string, options?: RequestOptions) =>
  request.get<PayssamInvoice>(center, invoicePath(id), options)

type PayssamInvoiceChange =
  | { action: 'refresh' }
  | { action: PayssamAction; request_key: string }
  | {
      action: 'resolve_cancel'
      revision: number
      note: string
      /** Visits left, by lesson. */
      remaining_counts: Record<number, number>
    }
export const changePayssamInvoice = (center: string, id: number | string, change: PayssamInvoiceChange) =>
  request.post<PayssamInvoice>(center, invoicePath(id), change, { timeout: SERVICE_TIMEOUT })
