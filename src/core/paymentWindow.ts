import { ClientError } from '@/utils/clientError'
import { needsHashHistory } from './device/platform'

/** What the window for card payments is asked for; the names are those of the payment service. */
export interface PaymentOrder {
  client_key: string
  pg: string
  method: string
  price: number
  tax_free: number
  order_id: string
  order_name: string
  redirect_url: string
  user: { id: string; username: string; email?: string; phone?: string }
  extra: { open_type: 'iframe'; show_close_button: boolean; separately_confirmed: boolean }
}
/** "confirm": authorised, the server still has to take the money. "done": paid. "cancel": the user stopped. */
interface PaymentResult {
  event?: string
  receipt_id?: string
  data?: { receipt_id?: string }
}
interface PaymentWindow {
  /** Settles when the window has closed; a failure may carry an `event` as well. What the server has prepared goes on as it is. */
  requestPayment: (order: PaymentOrder | object) => Promise<PaymentResult>
  /** Releases what the window leaves behind. */
  destroy: () => void
}

let opened: PaymentWindow | undefined

/** Its code comes at the first payment. */
export async function loadPaymentWindow(): Promise<PaymentWindow> {
  try {
    const { Bootpay } = await import('@bootpay/client-js')
    opened = {
      requestPayment(order) {
        const cancel = () => Bootpay.dismiss(true)
        showCancelButton(cancel)
        const stopAnswering = answerClicks({
          'Bootpay.readyToPopup()': () => Bootpay.readyToPopup(),
          'Bootpay.dismiss()': cancel,
          'Bootpay.dismiss(true)': cancel,
        })
        return Bootpay.requestPayment(order as Parameters<typeof Bootpay.requestPayment>[0]).finally(() => {
          hideCancelButton()
          stopAnswering()
        })
      },
      destroy: () => Bootpay.destroy(),
    }
    return opened
  } catch {
    throw new ClientError('부트페이 결제 모듈을 준비하지 못했습니다.')
  }
}

export function releasePaymentWindow() {
  hideCancelButton()
  // Nothing was opened: nothing to release.
  opened?.destroy()
}

/**
 * The payment service writes into its markup what its buttons do, and the content policy of our pages runs nothing that is
 * written there. Where it would run, it must not do so twice.
 */
function answerClicks(actions: Record<string, () => unknown>) {
  const answer = (event: Event) => {
    const written = (event.target as Element).closest('[onclick]')?.getAttribute('onclick') ?? ''
    if (!Object.hasOwn(actions, written)) return
    event.stopPropagation()
    actions[written]!()
  }
  document.addEventListener('click', answer, true)
  return () => document.removeEventListener('click', answer, true)
}

const CANCEL_ID = 'payment-cancel'
/** In a corner of its own above the other window, whatever the page below looks like. */
const CANCEL_STYLE = `position:fixed;z-index:2147483647;top:max(8px,var(--safe-top));
  right:max(12px,env(safe-area-inset-right,0px));min-height:44px;padding:8px 16px;border-radius:8px;
  background:#fff;color:#111;font-weight:600;box-shadow:0 1px 4px rgb(0 0 0 / 40%);cursor:pointer`
const hideCancelButton = () => document.getElementById(CANCEL_ID)?.remove()

/** The payment service's window lies over everything of ours: the way out lies over it. */
function showCancelButton(cancel: () => void) {
  hideCancelButton()
  const button = document.createElement('button')
  button.id = CANCEL_ID
  button.type = 'button'
  button.style.cssText = CANCEL_STYLE
  button.textContent = '결제 취소'
  button.onclick = cancel
  document.body.append(button)
}

/**
 * Opens a checkout page of the payment service, whose window can't show it. The page goes there and comes back by address;
 * the applications hand it to the system's browser, and nobody tells them how it ended. Fails with an `event` when the user
 * comes back by the browser's own button.
 */
export async function openCheckoutPage(address: string): Promise<void> {
  if (needsHashHistory()) {
    window.open(address, '_blank', 'noopener,noreferrer')
    return
  }
  const isBack = new Promise<never>((_leave, fail) =>
    window.addEventListener('pageshow', () => fail({ event: 'close' }), { once: true }),
  )
  window.location.assign(address)
  return isBack
}
