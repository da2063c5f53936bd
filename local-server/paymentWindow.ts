/** Replaces the payment service's window, so that payments can be tried without the service. */
type Result = { event: string; receipt_id?: string }

let settle: ((result: Result) => void) | undefined
const close = () => document.getElementById('payment-window')?.remove()

function finish(event: string, withReceipt = event !== 'cancel') {
  close()
  settle?.({ event, ...(withReceipt && { receipt_id: `receipt-${Date.now()}` }) })
  settle = undefined
}

const CHOICES: [string, () => void][] = [
  ['결제 승인 요청', () => finish('confirm')],
  ['결제 완료', () => finish('done')],
  ['영수증 없이 완료', () => finish('done', false)],
  ['취소', () => finish('cancel')],
]

export const Bootpay = {
  requestPayment({ price, order_name }: { price: number; order_name: string }) {
    const frame = document.createElement('div')
    frame.id = 'payment-window'
    frame.style.cssText = `position:fixed;inset:0;z-index:10000;display:grid;place-content:center;gap:12px;
      background:rgb(0 0 0 / 60%);color:#fff;font-size:18px`
    frame.append(`${order_name} ${price.toLocaleString('ko-KR')}원`)
    for (const [label, choose] of CHOICES) {
      const button = document.createElement('button')
      button.textContent = label
      button.style.cssText = 'padding:12px 24px;border-radius:8px;background:#fff;color:#111'
      button.onclick = choose
      frame.append(button)
    }
    document.body.append(frame)
    return new Promise<Result>((resolve) => (settle = resolve))
  },
  dismiss: () => finish('cancel'),
  destroy: close,
}
