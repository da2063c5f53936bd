/*
 * Loads one order sheet, opens the page where it is paid, and has the server confirm the payment.
 * The watcher on the buyer starts `load`; `load` and `resume` share `run`, which handles the busy
 * flag and errors, while `pay` has a flag of its own and loads again if the payment page was
 * closed. Once the order is paid, the stored request id is forgotten and the cart is updated.
 */
import { ref, shallowRef, watch } from 'vue'
import { useRoute } from 'vue-router'
import { useCenter } from '@/composables/useCenter'
import { rememberShopCenter } from '@/core/center/shopCenter'
import { statusOf } from '@/core/errors'
import { openCheckoutPage } from '@/core/paymentWindow'
import { secureAddress } from '@/utils/links'
import { confirmCheckout, readCheckout, resumeCheckout, shopErrorMessage } from './api'
import { clearPaidSheetFromCart, isPaymentClosed } from './payment'
import type { ShopCheckoutSheet, ShopOrder } from './records'
import { forgetShopRequest, shopBuyer } from './store'

/** An order that was created in the earlier version of the shop. It is paid on a page of the payment service. */
export function useCheckoutSheet(id: string) {
  const route = useRoute()
  rememberShopCenter(id, useCenter())
  const sheet = shallowRef<ShopCheckoutSheet>()
  const order = shallowRef<ShopOrder>()
  const loading = ref(false)
  const paying = ref(false)
  const error = ref('')
  const notice = ref('')
  // Each later load confirms the order again. This flag keeps the cart from being updated a second
  // time for the same payment.
  let isSettled = false
  // The immediate run does nothing if no buyer is known yet, since `run` requires one; the watcher
  // fires again when the buyer arrives. New data for the same buyer reloads the sheet but keeps it
  // visible meanwhile.
  watch(
    shopBuyer,
    (buyer, before) => {
      // Another person has signed in and must not see or pay this order.
      if (buyer?.id !== before?.id) sheet.value = order.value = undefined
      void load()
    },
    { immediate: true },
  )
  return { sheet, order, loading, paying, error, notice, load, resume, pay }

  /** Runs one request at a time; does nothing while another one is running. */
  async function run(work: () => Promise<void>) {
    if (loading.value || !shopBuyer.value) return
    loading.value = true
    error.value = ''
    try {
      await work()
    } catch (cause) {
      error.value = shopErrorMessage(cause)
    } finally {
      loading.value = false
    }
  }

  function load() {
    return run(async () => {
      // The sheet is set before the payment is confirmed, so it stays visible with the error if
      // confirming fails.
      const read = (sheet.value = await readCheckout(id))
      if (read.expired) forgetRequest(read)
      // A reference in the address takes precedence over the sheet's own. Without any, no order
      // exists to confirm, and only the sheet is shown.
      const reference = route.query.order_number || route.query.order_id || read.order_id
      if (reference) await confirm(read, String(reference))
    })
  }

  function resume() {
    return run(async () => {
      sheet.value = await resumeCheckout(id)
    })
  }

  async function confirm(read: ShopCheckoutSheet, reference: string) {
    order.value = await confirmCheckout(id, reference)
    // An unpaid order is shown but settles nothing, so a later load can still do so.
    if (!order.value.paid || isSettled) return
    isSettled = true
    forgetRequest(read)
    clearPaidSheetFromCart(id, read.items)
  }

  // The stored entry is named after the buyer's id, and the buyer may have signed out during the
  // request.
  function forgetRequest({ request_id }: ShopCheckoutSheet) {
    if (shopBuyer.value) forgetShopRequest(shopBuyer.value.id, request_id)
  }

  async function pay() {
    const address = secureAddress(sheet.value?.checkout_url)
    if (paying.value || !address) return
    paying.value = true
    error.value = notice.value = ''
    try {
      await openCheckoutPage(address)
      // That the page opened without an error doesn't prove a payment, so the text only refers to
      // the order list.
      notice.value = '결제 결과를 확인하고 있습니다. 내 주문에서 확인해 주세요.'
    } catch (cause) {
      // Three outcomes: the page was closed, the error has a status and its message can be shown,
      // or the result is unknown. In the last case the text asks the buyer to check the orders
      // first, to avoid paying twice.
      if (isPaymentClosed(cause)) {
        // The buyer may have paid before returning with the browser's Back button.
        await load()
        // `load` doesn't throw but leaves its failure in `error`, so both the order and the error
        // are checked before suggesting to continue.
        if (!order.value?.paid && !error.value)
          notice.value = '결제 화면을 닫았습니다. 같은 주문서로 이어서 진행할 수 있습니다.'
      } else if (statusOf(cause)) error.value = shopErrorMessage(cause)
      else error.value = '결제 결과를 확인하지 못했습니다. 이미 결제했다면 내 주문을 먼저 확인해 주세요.'
    } finally {
      paying.value = false
    }
  }
}
