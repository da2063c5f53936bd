import { rememberShopCenter } from '@/core/center/shopCenter'
import { loadPaymentWindow, releasePaymentWindow } from '@/core/paymentWindow'
import { readStored, writeStored } from '@/utils/storedText'
import { confirmPayment, startPayment } from './api'
import type { ShopOrder, ShopQuoteItem } from './records'
import { removePurchasedFromCart } from './store'

/** Tells whether the buyer has closed the payment window. The payment service reports that as an error or as a result. */
export const isPaymentClosed = (outcome: unknown) =>
  ['cancel', 'close'].includes(String((outcome as { event?: unknown } | null | undefined)?.event))

/**
 * Opens the payment window for a purchase and returns the purchase as the server confirms it: only the server knows whether it is
 * paid. Rejects if any step fails, and repeats none.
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
/**
 * Tells whether the items of a purchase were already removed from this browser's cart. Equal items in the cart now are for a new
 * order.
 */
export const hasLeftCart = (id: string) => readStored(markerOf(id)) === '1'

export function clearPaidPurchaseFromCart({ id, paid, items }: PaidPurchase) {
  if (!paid || hasLeftCart(id)) return
  writeStored(markerOf(id), '1')
  // Remove the items only if the browser has stored the mark: without it, each visit would remove them again.
  if (hasLeftCart(id)) removePurchasedFromCart(items)
}

/**
 * Removes a paid purchase's items from the cart when people open its page. Does nothing for purchases
 * older than a day: the same products in the cart are probably meant for a new order.
 */
export function clearSeenPurchaseFromCart(purchase: PaidPurchase & Pick<ShopOrder, 'created_at'>) {
  const isEarlier = Date.now() - Date.parse(purchase.created_at) > DAY_MS
  if (!isEarlier) clearPaidPurchaseFromCart(purchase)
  else if (purchase.paid) writeStored(markerOf(purchase.id), '1')
}

/** Removes the items of a paid order sheet of the earlier shop. */
export function clearPaidSheetFromCart(id: string, items: readonly ShopQuoteItem[]) {
  if (hasLeftCart(id)) return
  writeStored(markerOf(id), '1')
  removePurchasedFromCart(items)
}
