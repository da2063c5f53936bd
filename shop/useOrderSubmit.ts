import { reactive, ref } from 'vue'
import { useRouter } from 'vue-router'
import { useCenter } from '@/composables/useCenter'
import { useShopPath } from '@/composables/useShopPath'
import { answerFields } from '@/core/refusal'
import { digitsOnly } from '@/utils/digits'
import { createPurchase, shopErrorMessage } from './api'
import { hasLeftCart, payForPurchase } from './payment'
import type { ShopOrder, ShopPurchaseRequest, ShopQuote } from './records'
import { cartQuoteItems, type useCartQuote } from './useCartQuote'
import type { useOrderDraft } from './useOrderDraft'

type Options = {
  draft: ReturnType<typeof useOrderDraft>
  calculate: ReturnType<typeof useCartQuote>['calculate']
}

/** Creates a purchase from the cart and opens its payment. Then the purchase's own page shows the result. */
export function useOrderSubmit({ draft, calculate }: Options) {
  const center = useCenter()
  const router = useRouter()
  const { shopPath } = useShopPath()
  const submitting = ref(false)
  const error = ref('')
  /** The purchase has been created: leaving the form loses nothing. */
  const mayLeave = ref(false)
  let placed: { purchase: ShopOrder; isCurrent: () => boolean } | undefined
  return reactive({ submitting, error, mayLeave, order })

  async function order(quote: ShopQuote) {
    const isCurrent = draft.follow()
    submitting.value = true
    draft.hold(true)
    // If the purchase's page could not be loaded, the next click opens it instead of ordering again.
    const purchase = placed?.isCurrent() ? placed.purchase : await place(quote, isCurrent)
    if (purchase && isCurrent()) {
      placed = { purchase, isCurrent }
      mayLeave.value = true
      await router.push(shopPath(`orders/${purchase.id}`)).catch(() => {})
    }
    submitting.value = false
    // If the draft was loaded again meanwhile, that has released it already, and it may belong to another buyer.
    if (isCurrent()) draft.hold(false)
  }

  async function place(quote: ShopQuote, isCurrent: () => boolean) {
    let purchase: ShopOrder | undefined
    try {
      const request = purchaseRequest(quote)
      await draft.saveForOrder()
      purchase = await createPurchase(request)
      if (isPast(purchase)) purchase = await orderAnew(request)
      const isAsRead = purchase.can_pay && purchase.amount === request.expected_amount
      if (isCurrent() && isAsRead) await payForPurchase(purchase, center)
    } catch (cause) {
      if (isCurrent()) error.value = shopErrorMessage(cause)
      if (answerFields(cause).code === 'PRICE_CHANGED') void calculate()
    }
    return purchase
  }

  function purchaseRequest({ amount, requires_shipping }: ShopQuote): ShopPurchaseRequest {
    const { buyer, shipping } = draft.form
    return {
      request_id: draft.requestId.value,
      items: cartQuoteItems(),
      expected_amount: amount,
      buyer: { ...buyer, phone: digitsOnly(buyer.phone) },
      shipping: requires_shipping ? { ...shipping, phone: digitsOnly(shipping.phone) } : {},
      consent: true,
    }
  }

  async function orderAnew(request: ShopPurchaseRequest) {
    draft.takeNewRequestId()
    await draft.saveForOrder()
    return createPurchase({ ...request, request_id: draft.requestId.value })
  }
}

/**
 * Tells whether the purchase that the server found for this request id is over. Then the buyer is ordering the same products
 * again.
 */
const isPast = ({ id, expired, status, paid }: ShopOrder) =>
  expired || status === 'cancelled' || (paid && hasLeftCart(id))
