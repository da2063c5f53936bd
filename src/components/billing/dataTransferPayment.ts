import {
  completeDataTransfer,
  type BillingAnswer,
  type BillingConfig,
  type PreparedOrder,
} from '@/api/billing'
import { loadPaymentWindow, type PaymentOrder } from '@/core/paymentWindow'
import { settings } from '@/core/settings'
import { ClientError } from '@/utils/clientError'
import { digitsOnly } from '@/utils/digits'
import { completePurchase, readPendingPurchase, writePendingPurchase } from './pendingPurchase'

export const readPendingDataTransfer = (center: string) => readPendingPurchase('data-transfer', center)

export const completeDataTransferPayment = (
  center: string,
  payment_id: string,
  receipt_id: string,
  approve: boolean,
) => completePurchase('data-transfer', center, { payment_id, receipt_id, approve }, completeDataTransfer)

/** Opens the payment service's window. Returns nothing if the user has left the page meanwhile. */
export async function openDataTransferPayment(
  center: string,
  order: PreparedOrder,
  config: BillingConfig,
  isWanted: () => boolean,
): Promise<BillingAnswer | undefined> {
  const paymentWindow = await loadPaymentWindow()
  if (!isWanted()) return undefined
  writePendingPurchase('data-transfer', center, { payment_id: order.payment_id })
  const result = await paymentWindow.requestPayment(paymentOrder(center, order, config))
  if (!isWanted()) return undefined
  if (result.event === 'cancel') throw result
  const receipt = result.receipt_id || result.data?.receipt_id
  if (!receipt || !['confirm', 'done'].includes(result.event ?? ''))
    throw new ClientError('결제 결과를 확인하지 못했습니다. 결제 내역에서 재확인해 주세요.')
  return completeDataTransferPayment(center, order.payment_id, receipt, result.event === 'confirm')
}

export const isPaymentCancelled = (cause: unknown) =>
  (cause as { event?: unknown } | null | undefined)?.event === 'cancel'

function paymentOrder(center: string, order: PreparedOrder, config: BillingConfig): PaymentOrder {
  const { payment_id: order_id, amount: price, order_name, buyer_name: username, buyer_email: email } = order
  const phone = digitsOnly(order.buyer_tel)
  return {
    client_key: config.client_key ?? '',
    pg: config.pg_provider || 'nicepay',
    method: config.one_time_method || '카드',
    price,
    tax_free: 0,
    order_id,
    order_name,
    redirect_url: `${settings.webClientUrl}/center/${encodeURIComponent(center)}/billing/result?payment_mode=data_transfer`,
    user: { id: center, username, ...(email && { email }), ...(phone && { phone }) },
    extra: { open_type: 'iframe', show_close_button: false, separately_confirmed: true },
  }
}
