import { withLists } from '@/utils/listOf'
import { request, SERVICE_TIMEOUT } from './request'

/** Settings for opening the card payment window. */
export interface BillingConfig {
  /** Whether card payments are possible. */
  ready?: boolean
  client_key?: string
  pg_provider?: string
  one_time_method?: string
}
/** A purchase that the centre has made from the service. Amounts are in won. */
export interface BillingPayment {
  id: number
  /** "credit", "data_transfer" or "manual". Other kinds aren't purchases of the centre. */
  kind: string
  order_name: string
  status: string
  amount: number
  refundable_amount: number
  refunded_amount: number
  paid_at?: string | null
  created_at?: string | null
  receipt_url?: string | null
  provider_transaction_id?: string | null
}
export interface BillingRefund {
  id: number
  amount: number
  reason: string
  status: string
  completed_at?: string | null
  created_at?: string | null
}
export interface BillingPagination {
  count: number
  page: number
  page_size: number
  total_pages: number
}
export interface BillingCapabilities {
  can_refund?: boolean
  can_reconcile?: boolean
}
export interface BillingPurchases {
  payments: BillingPayment[]
  payment_pagination: BillingPagination
  refunds: BillingRefund[]
  capabilities?: BillingCapabilities
}
/** `detail`: the success message. */
export interface BillingAnswer {
  detail?: string
}

export const readBillingConfig = (center: string, signal?: AbortSignal) =>
  request.get<BillingConfig>(center, '/billing/config/', { signal })

export async function readPurchases(center: string, payment_page: number, signal?: AbortSignal) {
  const params = { payment_page }
  const answer = await request.get<BillingPurchases>(center, '/billing/current/', { params, signal })
  const current = withLists(answer, 'payments', 'refunds')
  const whole = { count: current.payments.length, page: 1, page_size: 5, total_pages: 1 }
  return { ...current, payment_pagination: current.payment_pagination ?? whole }
}

const purchasePath = (id: number) => `/billing/payments/${encodeURIComponent(id)}`
/** Not idempotent: a repeated request refunds the amount again. */
export const refundPurchase = (center: string, id: number, refund: { amount: number; reason: string }) =>
  request.post<BillingAnswer>(center, `${purchasePath(id)}/refund/`, refund, { timeout: SERVICE_TIMEOUT })
/** Asks the server to check the state of a purchase with the payment service. */
export const reconcilePurchase = (center: string, id: number, receipt_id: string) =>
  request.post<BillingAnswer>(center, `${purchasePath(id)}/reconcile/`, { receipt_id })

/** An order to transfer a centre's members from another service. */
export interface DataTransferRequest {
  /** "checkout", "reviewing", "approved" and "declined" can be paid; "paid" has been. */
  status: string
  status_label?: string
  source_service?: string
  member_count?: number | null
  customer_note?: string
  /** Individual price that replaces the general one. */
  amount?: number | null
}
interface DataTransfer {
  request: DataTransferRequest | null
  amount: number
  member_limit: number
}
export interface PreparedOrder {
  payment_id: string
  amount: number
  order_name: string
  buyer_name: string
  buyer_email?: string
  buyer_tel?: string
}
/** Result of the payment window. `approve`: the server still has to confirm the payment. */
export interface PurchaseCompletion {
  payment_id: string
  receipt_id: string
  approve: boolean
}

const TRANSFER = '/billing/data-transfer/'
export const readDataTransfer = (center: string, signal?: AbortSignal) =>
  request.get<DataTransfer>(center, TRANSFER, { signal })
export const prepareDataTransfer = (center: string) =>
  request.post<PreparedOrder>(center, `${TRANSFER}prepare/`, {})
export const completeDataTransfer = (center: string, completion: PurchaseCompletion) =>
  request.post<BillingAnswer>(center, `${TRANSFER}complete/`, completion)
export const completeCreditPurchase = (center: string, completion: PurchaseCompletion) =>
  request.post<BillingAnswer>(center, '/billing/credits/complete/', completion)
