/*
 * Checks what happens after an order exists: the order texts, the list, payment, cancellation and
 * the order sheets of the earlier shop. Most tests open the page of a prepared order, then change
 * its row or queue a fault before pressing a button. Several also look at the cart, since paid
 * items must leave it exactly once.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { shopCheckouts, shopPurchases } from '../local-server/tables/shop'
import { useLocalServer } from '../tests/localServer'
import { button, buttons, fill, press, says } from '../tests/page'
import { fillCart, openShop, useShop } from '../tests/shop'
import { orderSummary, orderTone } from './orderTexts'
import type { ShopOrder, ShopOrderItem } from './records'
import { cartLines } from './store'

const server = useLocalServer()
useShop()
beforeEach(async () => {
  await server.signIn('owner')
})
const purchase = (id: number) => server.world.rows(shopPurchases).get(id)

// An empty option name is left out. The last case has three lines, so it shows "3종" and 2 + 2 + 1
// = 5 pieces instead of an option.
it.each([
  [[['130호', 2]], '130호 · 총 2개'],
  [[['', 1]], '총 1개'],
  [
    [
      ['a', 2],
      ['', 2],
      ['', 1],
    ],
    '3종 · 총 5개',
  ],
] as const)('sums up %j as "%s"', (items, text) => {
  const rows = items.map(([option_name, quantity]) => ({ option_name, quantity }) as ShopOrderItem)
  expect(orderSummary({ items: rows })).toBe(text)
})

// The first two cases differ only in expired, which orderTone checks before the status.
it.each([
  [{ status: 'pending', expired: true }, 'neutral'],
  [{ status: 'pending' }, 'warning'],
  [{ status: 'shipped', paid: true }, 'success'],
  [{ status: 'preparing' }, 'primary'],
] as const)('marks %j in %s', (order, tone) => expect(orderTone(order as ShopOrder)).toBe(tone))

it('pages through the orders and switches to those of the earlier shop', async () => {
  const router = await openShop('/shop/orders')
  await says('총 12건 중 1–10건')
  await press('2페이지')
  await says('총 12건 중 11–12건')
  await press('이전 주문 보기')
  await says('총 2건 중 1–2건')
  // Switching the source drops the page number, so the earlier orders start at their first page.
  // Back then restores page 2 of the newer ones.
  expect(router.currentRoute.value.query).toEqual({ source: 'legacy' })
  router.back()
  await says('총 12건 중 11–12건')
})

it('lets the buyer pay after closing the payment window, and removes the items from the cart only once', async () => {
  // The order contains 2 of this product and option, so 3 of the 5 must remain after payment.
  fillCart({ product_id: 'p1', product_option_id: 'o3', quantity: 5 })
  await openShop('/shop/orders/local-1')
  await press('68,000원 결제하기')
  await press('취소')
  await says('결제창을 닫았습니다. 같은 주문으로 다시 결제할 수 있습니다.')
  // The payment itself succeeds, but the answer to its confirmation is lost. payForPurchase
  // repeats nothing, so the buyer has to ask for the order's state.
  server.world.faults.push({ route: 'POST /shop/purchases/{id}/confirm/', lost: true })
  await press('68,000원 결제하기')
  await press('결제 완료')
  await says('결제창 연결 또는 결제 결과 확인에 실패했습니다. 주문 상태를 먼저 확인해 주세요.')
  await press('주문 상태 확인')
  await says('상품 준비 중')
  expect(buttons(/결제하기/)).toEqual([])
  expect(cartLines.value[0]!.quantity).toBe(3)
  // A second look at the paid order finds the mark that clearPaidPurchaseFromCart has stored.
  // Without it, the cart would go from 3 to 1.
  await press('주문 상태 확인')
  // The button is enabled again when the check has ended; looking at the cart earlier would prove
  // nothing.
  await vi.waitFor(() => expect(button('주문 상태 확인').disabled).toBe(false))
  expect(cartLines.value[0]!.quantity).toBe(3)
})

it('offers no second payment of an order that was paid in another window', async () => {
  await openShop('/shop/orders/local-1')
  await says('68,000원 결제하기')
  // The page still shows the payment button, because only the server's row has changed.
  Object.assign(purchase(1), { paid: true, status: 'preparing' })
  await press('68,000원 결제하기')
  await says('결제할 수 없는 주문입니다.')
  await says('상품 준비 중')
  expect(buttons(/결제하기/)).toEqual([])
})

it('reports an unknown payment result when a gateway answers instead of the server', async () => {
  await openShop('/shop/orders/local-1')
  // An empty 502 says nothing about the payment, so the page must send the buyer to the order's
  // status and not report a failed payment.
  server.world.faults.push({ route: 'POST /shop/purchases/{id}/confirm/', status: 502, body: {} })
  await press('68,000원 결제하기')
  await press('결제 완료')
  await says('결제창 연결 또는 결제 결과 확인에 실패했습니다. 주문 상태를 먼저 확인해 주세요.')
})

it('verifies an earlier payment instead of charging again', async () => {
  await openShop('/shop/orders/local-3')
  await says('결제 결과를 아직 확인하지 못했습니다.')
  // The server answers the start with needs_verify. payForPurchase then confirms with approve
  // alone and skips openPayment, which is why no window appears.
  await press('68,000원 결제하기')
  await says('상품 준비 중')
  expect(document.getElementById('payment-window')).toBeNull()
})

it('confirms a payment when the payment service returns to the order’s address', async () => {
  const router = await openShop('/center/A1/shop/orders/local-1?receipt_id=r1&event=confirm')
  await says('상품 준비 중')
  // The receipt is removed from the address once it has been used, so that reloading the page does
  // not confirm it again.
  await vi.waitFor(() => expect(router.currentRoute.value.query).toEqual({}))
  expect(purchase(1).paid).toBe(true)
})

it('keeps the cart when people look at an order of last month', async () => {
  // These are the same items as in the order. Since it is older than a day,
  // clearSeenPurchaseFromCart only stores the mark and leaves all 5.
  fillCart({ product_id: 'p1', product_option_id: 'o3', quantity: 5 })
  await openShop('/shop/orders/local-5')
  await says('상품 준비 중')
  expect(cartLines.value[0]!.quantity).toBe(5)
})

it('sends a cancellation request with its reason, also after a lost response', async () => {
  await openShop('/shop/orders/local-5')
  await press('취소 요청')
  await says('판매자가 주문 상태를 확인한 뒤 취소와 환불을 처리합니다.')
  server.world.faults.push({
    route: 'POST /shop/purchases/{id}/cancel/',
    status: 400,
    body: { detail: '이미 발송했습니다.' },
  })
  // One character is too short. The page refuses it without a request, so the queued 400 is still
  // there for the next press and its detail is shown word for word.
  await fill('취소 사유', '큼')
  await press('취소 요청하기')
  await says('취소 사유를 두 글자 이상 입력해 주세요.')
  await fill('취소 사유', '크기가 맞지 않습니다.')
  await press('취소 요청하기')
  await says('이미 발송했습니다.')
  // Now the request may have arrived. The page admits that it does not know, and sending again
  // must work.
  server.world.faults.push({ route: 'POST /shop/purchases/{id}/cancel/', lost: true })
  await press('취소 요청하기')
  await says('취소를 요청했는지 확인하지 못했습니다.')
  await vi.waitFor(() => button('취소 요청 다시 확인'))
  await press('취소 요청하기')
  await says('취소 요청을 보냈습니다.')
  await says('취소를 요청했습니다. 판매자가 확인한 뒤 환불을 처리합니다.')
  // button throws if there is no such button, so the call is a check in itself.
  button('취소 요청 다시 확인')
})

it('completes an order sheet of the earlier shop when its payment returns with an order number', async () => {
  // The sheet contains 3 of this product, so 1 remains. The stored request for the sheet must
  // disappear with the payment.
  fillCart({ product_id: 'p2', quantity: 4 })
  localStorage.setItem('orvena_shop_request_1', '{"id":"sheet-7"}')
  await openShop('/shop/checkout/7')
  await says('결제 전')
  button('결제하기')
  await openShop('/shop/checkout/7?order_number=E1')
  await says('결제가 확인되었습니다')
  expect(cartLines.value[0]!.quantity).toBe(1)
  expect(localStorage.getItem('orvena_shop_request_1')).toBeNull()
  expect(server.world.rows(shopCheckouts).get(7).order_id).toBe('E1')
})

it('checks whether an order sheet is paid when the buyer returns with the Back button', async () => {
  await openShop('/shop/checkout/7')
  await press('결제하기')
  await vi.waitFor(() => button('결제 진행 중'))
  // Browsers may restore a page from memory on Back, with its button still busy, and then fire
  // pageshow. The page has to ask the server again: the first time the sheet is unpaid, the second
  // time it has an order number.
  window.dispatchEvent(new Event('pageshow'))
  await says('결제 화면을 닫았습니다. 같은 주문서로 이어서 진행할 수 있습니다.')
  await press('결제하기')
  await vi.waitFor(() => button('결제 진행 중'))
  server.world.rows(shopCheckouts).get(7).order_id = 'E1'
  window.dispatchEvent(new Event('pageshow'))
  await says('결제가 확인되었습니다')
  expect(buttons('결제하기')).toEqual([])
})

it('hides the order sheet of the previous person', async () => {
  await openShop('/shop/checkout/7')
  await vi.waitFor(() => button('결제하기'))
  // The sheet belongs to the previous person, so the server no longer finds it for this one.
  await server.signIn('member')
  window.dispatchEvent(new StorageEvent('storage', { key: null }))
  await says('찾을 수 없습니다.')
  expect(buttons('결제하기')).toEqual([])
})

it('renews an order sheet without a payment address, and leads from an expired one to the cart', async () => {
  await openShop('/shop/checkout/9')
  await press('주문서 다시 준비')
  await vi.waitFor(() => button('결제하기'))
  await openShop('/shop/checkout/8')
  await says('주문서 만료')
  expect(button('장바구니에서 다시 확인').getAttribute('href')).toBe('/center/A1/shop/cart')
})
