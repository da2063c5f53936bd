import { ClientError } from '@/utils/clientError'
import { needsHashHistory } from './device/platform'

/** Order for the card payment window. The names are those of the payment service. */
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
  /**
   * Opens the window and settles when it has closed. An error may have an `event` as well. An order that the
   * server has prepared is passed on unchanged.
   */
  requestPayment: (order: PaymentOrder | object) => Promise<PaymentResult>
  /** Removes what the window leaves in the page. */
  destroy: () => void
}

let opened: PaymentWindow | undefined

/** Loads the payment service's code, at the first payment. */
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
  // `opened` is missing if no payment was started.
  opened?.destroy()
}

/**
 * Runs the actions of the payment service's buttons. They are inline handlers, which the content policy of
 * our pages blocks. Where they aren't blocked, they must not run twice.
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
/** Keeps the button in a corner above the payment window, whatever the styles of the page. */
const CANCEL_STYLE = `position:fixed;z-index:2147483647;top:max(8px,var(--safe-top));
  right:max(12px,env(safe-area-inset-right,0px));min-height:44px;padding:8px 16px;border-radius:8px;
  background:#fff;color:#111;font-weight:600;box-shadow:0 1px 4px rgb(0 0 0 / 40%);cursor:pointer`
const hideCancelButton = () => document.getElementById(CANCEL_ID)?.remove()

/** Shows our cancel button above the payment service's window, which covers the whole page. */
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
 * Opens a checkout page that the payment service can't show in its window. In a browser it replaces our page
 * and later redirects back to it. The desktop and phone applications open it in the system's browser and
 * never learn the result. Rejects with an `event` when the user comes back with the browser's Back button.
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
