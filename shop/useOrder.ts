import { ref } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { useCenter } from '@/composables/useCenter'
import { useLoad } from '@/composables/useLoad'
import { rememberShopCenter } from '@/core/center/shopCenter'
import { confirmPayment, isPurchase, NOT_CONNECTED, readOrder, shopErrorMessage } from './api'
import {
  clearPaidPurchaseFromCart,
  clearSeenPurchaseFromCart,
  isPaymentClosed,
  payForPurchase,
} from './payment'
import type { ShopOrder } from './records'
import { shopBuyer } from './store'

const UNCLEAR = '결제창 연결 또는 결제 결과 확인에 실패했습니다. 주문 상태를 먼저 확인해 주세요.'

/** One order of the person who is signed in, and its payment. */
export function useOrder(id: string) {
  const route = useRoute()
  const router = useRouter()
  const center = useCenter()
  rememberShopCenter(id, center)
  let asksPaymentService = false
  /**
   * Whether the server has confirmed the payment whose receipt is in the address. The payment service adds
   * the receipt when it redirects back to this page.
   */
  let isReceiptTold = false
  const {
    data: order,
    loading,
    error,
    reload,
  } = useLoad({
    key: () => shopBuyer.value?.id,
    read,
    failure: NOT_CONNECTED,
    showsServerReason: true,
  })
  const paying = ref(false)
  const notice = ref('')
  return { order, loading, error, notice, paying, load, pay }

  async function load(verify = false) {
    asksPaymentService = verify
    await reload()
    asksPaymentService = false
  }

  async function read(_buyer: number, signal: AbortSignal): Promise<ShopOrder> {
    let answer = await readOrder(id, asksPaymentService)
    if (!isPurchase(id)) return answer
    const { receipt_id, event } = route.query
    if (receipt_id && !isReceiptTold && !signal.aborted) {
      answer = await confirmPayment(id, { receipt_id: String(receipt_id), approve: event === 'confirm' })
      isReceiptTold = true
      clearPaidPurchaseFromCart(answer)
      if (!signal.aborted) void router.replace({ query: {} })
    }
    if (!signal.aborted) clearSeenPurchaseFromCart(answer)
    return answer
  }

  async function pay() {
    if (paying.value || !order.value) return
    paying.value = true
    error.value = notice.value = ''
    try {
      order.value = await payForPurchase(order.value, center)
    } catch (cause) {
      if (isPaymentClosed(cause)) notice.value = '결제창을 닫았습니다. 같은 주문으로 다시 결제할 수 있습니다.'
      else {
        const reason = shopErrorMessage(cause)
        // Without a message from the server, the money may have been taken: don't suggest trying again.
        error.value = reason === NOT_CONNECTED ? UNCLEAR : reason
        await look()
      }
    } finally {
      paying.value = false
    }
  }

  /** Loads the order again after a failed payment: it may have been paid or cancelled elsewhere. */
  async function look() {
    const latest = await readOrder(id).catch(() => undefined)
    if (!latest || latest.id !== order.value?.id) return
    order.value = latest
    clearSeenPurchaseFromCart(latest)
  }
}
