import { withLists } from '@/utils/listOf'
import { request } from './request'

/** How the window for card payments is opened. */
export interface BillingConfig {
  /** Payments are possible here. */
  ready?: boolean
  client_key?: string
  pg_provider?: string
  one_time_method?: string
}
/** Something that the centre bought from the service. Whole won. */
export interface BillingPayment {
  id: number
  /** "credit", "data_transfer" or "manual"; others are none of the centre's purchases. */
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
/** `detail`: the sentence that tells of the success. */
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
/** The request carries no key: a second one refunds a second time. */
export const refundPurchase = (center: string, id: number, refund: { amount: number; reason: string }) =>
  request.post<BillingAnswer>(center, `${purchasePath(id)}/refund/`, refund)
/** Has the server ask the payment service what became of a purchase. */
export const reconcilePurchase = (center: string, id: number, receipt_id: string) =>
  request.post<BillingAnswer>(center, `${purchasePath(id)}/reconcile/`, { receipt_id })

/** The order to bring a centre's members over from another service. */
export interface DataTransferRequest {
  /** "checkout", "reviewing", "approved" and "declined" may be paid; "paid" is. */
  status: string
  status_label?: string
  source_service?: string
  member_count?: number | null
  customer_note?: string
  /** Its own price, in place of the general one. */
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
/** What the payment window answered. `approve`: the server still has to confirm the payment. */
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
