import { rememberShopCenter } from '@/core/center/shopCenter'
import { loadPaymentWindow, releasePaymentWindow } from '@/core/paymentWindow'
import { readStored, writeStored } from '@/utils/storedText'
import { confirmPayment, startPayment } from './api'
import type { ShopOrder, ShopQuoteItem } from './records'
import { removePurchasedFromCart } from './store'

/** The buyer has closed the payment window: as a failure of it, or as its result. */
export const isPaymentClosed = (outcome: unknown) =>
  ['cancel', 'close'].includes(String((outcome as { event?: unknown } | null | undefined)?.event))

/**
 * Takes the money for a purchase. Whether it is paid, only the server says: it prepares what the payment window shows, and is
 * told the receipt. Fails with whatever went wrong on the way; nothing is tried twice.
 */
export async function payForPurchase({ id }: Pick<ShopOrder, 'id'>, center?: string): Promise<ShopOrder> {
  rememberShopCenter(id, center)
  const { needs_verify, payment } = await startPayment(id)
  const purchase = await confirmPayment(id, needs_verify ? { approve: true } : await openPayment(payment))
  clearPaidPurchaseFromCart(purchase)
  return purchase
}

async function openPayment(payment: object) {
  try {
    const paymentWindow = await loadPaymentWindow()
    const result = await paymentWindow.requestPayment(payment)
    if (isPaymentClosed(result)) throw result
    const receipt_id = result.receipt_id || result.data?.receipt_id
    if (!receipt_id) throw new Error('missing receipt')
    return { receipt_id, approve: result.event === 'confirm' }
  } finally {
    releasePaymentWindow()
  }
}

type PaidPurchase = Pick<ShopOrder, 'id' | 'paid' | 'items'>
const DAY_MS = 24 * 60 * 60 * 1000
const markerOf = (id: string) => `orvena_shop_cleared_${id}`
/** What was bought has left this browser's cart: what lies there now is meant for another order. */
export const hasLeftCart = (id: string) => readStored(markerOf(id)) === '1'

export function clearPaidPurchaseFromCart({ id, paid, items }: PaidPurchase) {
  if (!paid || hasLeftCart(id)) return
  writeStored(markerOf(id), '1')
  // Where nothing can be remembered, the next look would take the goods out once more.
  if (hasLeftCart(id)) removePurchasedFromCart(items)
}

/**
 * The same for an order that is only looked at. One of last month, paid on another device, is not what lies in this cart: its
 * goods are there to be ordered again.
 */
export function clearSeenPurchaseFromCart(purchase: PaidPurchase & Pick<ShopOrder, 'created_at'>) {
  const isEarlier = Date.now() - Date.parse(purchase.created_at) > DAY_MS
  if (!isEarlier) clearPaidPurchaseFromCart(purchase)
  else if (purchase.paid) writeStored(markerOf(purchase.id), '1')
}

/** The same for a sheet of the earlier shop, whose page looks only once. */
export function clearPaidSheetFromCart(id: string, items: readonly ShopQuoteItem[]) {
  if (hasLeftCart(id)) return
  writeStored(markerOf(id), '1')
  removePurchasedFromCart(items)
}
