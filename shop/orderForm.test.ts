/*
 * Checks the order form from the saved draft to the paid purchase, including lost responses,
 * changed prices and changed sessions. Each test signs in first, fills the cart and opens the
 * form; most then press the payment button and answer the payment window. Results are read both
 * from the page and from the server's rows, because the main rule is about the latter: one order
 * must not become two purchases.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { shopDrafts, shopProducts, shopPurchases } from '../local-server/tables/shop'
import { settled, useLocalServer } from '../tests/localServer'
import { button, buttons, field, fill, press, says } from '../tests/page'
import { fillCart, openShop, useShop } from '../tests/shop'
import { cartLines } from './store'

const server = useLocalServer()
useShop()
beforeEach(async () => {
  await server.signIn('newcomer', '')
})

const PAY = /^[\d,]+원 결제하기$/
/**
 * User 7 is the person signed in above; openForm stores the draft under the same number.
 */
const purchases = () => server.world.rows(shopPurchases).rows.filter(({ user }) => user === 7)
const draft = () => server.world.rows(shopDrafts).rows[0]
const address = { name: '한새봄', phone: '010-1234-5678', zipcode: '04524', address: '세종대로 110' }

async function closePayment() {
  const paymentWindow = await vi.waitFor(() => document.getElementById('payment-window') ?? expect.fail())
  await press('취소', paymentWindow)
}

/** Opens the order form with an address and consent, so that only the payment is left. */
async function openForm() {
  // The draft must be on the server before the page opens, because the form takes its address from
  // there.
  server.world.rows(shopDrafts).rows.push({ id: 7, shipping: { ...address, address_detail: '', memo: '' } })
  const router = await openShop('/shop/checkout')
  await says('배송지 정보')
  document.querySelector<HTMLElement>('#shop-consent')!.click()
  return router
}

it('creates a purchase, takes the payment and empties the cart', async () => {
  fillCart({ quantity: 3 })
  const router = await openForm()
  await press('18,000원 결제하기')
  expect(button('결제 준비 중').disabled).toBe(true)
  // The router's push returns a failure object when a guard stops it, and undefined on success. A
  // truthy result therefore means that the buyer cannot leave while the payment is being prepared.
  expect(await router.push('/shop/cart')).toBeTruthy()
  await press('결제 승인 요청')
  await says('상품 준비 중')
  expect(router.currentRoute.value.path).toBe('/shop/orders/local-25')
  // The amount is 3 × 5,000 + 3,000 delivery. The phone number was entered with hyphens but is
  // stored as digits only.
  expect(purchases()).toMatchObject([{ paid: true, amount: 18_000, shipping: { phone: '01012345678' } }])
  expect(cartLines.value).toEqual([])
})

it('shows all errors and moves the focus to the first invalid field', async () => {
  fillCart()
  await openShop('/shop/checkout')
  await says('배송지 정보')
  await fill('이메일', 'a@b')
  await press(PAY)
  for (const problem of [
    '이메일을 확인해 주세요.',
    '받는 분을 입력해 주세요.',
    '연락받을 전화번호를 확인해 주세요.',
    '주소를 검색하거나 우편번호 5자리를 입력해 주세요.',
    '배송받을 주소를 입력해 주세요.',
  ])
    await says(problem)
  // The email field comes before the empty address fields, so it gets the focus although all five
  // messages are shown.
  expect(document.activeElement).toBe(field('이메일'))
  expect(purchases()).toEqual([])
})

it('creates only one purchase when the first request gets no response', async () => {
  fillCart()
  await openForm()
  // The buyer sees a connection error and cannot know whether the purchase exists. The second
  // press must end with a single purchase.
  server.world.faults.push({ route: 'POST /shop/purchases/', lost: true })
  await press(PAY)
  await says('연결하지 못했습니다. 입력한 내용은 유지되니')
  await press(PAY)
  await closePayment()
  await says('아직 결제가 확인되지 않았습니다.')
  expect(purchases()).toHaveLength(1)
  // Closing the window makes payForPurchase reject before it confirms anything, so the cart keeps
  // its item.
  expect(cartLines.value).toHaveLength(1)
})

it('opens the existing order with the next click when its page could not be loaded', async () => {
  fillCart()
  const router = await openForm()
  // Makes each navigation fail as if the code of the order page could not be loaded. The purchase
  // exists by then, but the buyer is still on the form.
  const stop = router.beforeResolve(() => Promise.reject(new Error('Importing a module script failed.')))
  await press(PAY)
  await closePayment()
  // Lets the failed navigation finish before the guard is removed; otherwise it could still
  // succeed and the second press would test nothing.
  await settled()
  stop()
  await press(PAY)
  await says('아직 결제가 확인되지 않았습니다.')
  expect(purchases()).toHaveLength(1)
})

it('shows a price that has changed before anything is charged', async () => {
  fillCart()
  await openForm()
  server.world.rows(shopProducts).get(2).price = 7_000
  await press('8,000원 결제하기')
  await says('상품 가격이 변경되었습니다.')
  // The new total is 7,000 + 3,000 delivery. The first press only brings up the new price, and no
  // purchase is created until the buyer presses again.
  await vi.waitFor(() => button('10,000원 결제하기'))
  expect(purchases()).toEqual([])
})

it.each([
  ['expired', { expired: true }],
  ['was cancelled', { status: 'cancelled' }],
] as const)('creates a new purchase when the earlier one %s', async (_how, end) => {
  fillCart()
  await openForm()
  await press(PAY)
  await closePayment()
  await says('결제 대기')
  Object.assign(purchases()[0]!, end)
  // Remembers the draft's request_id from the first purchase. It must differ at the end, when a
  // second purchase has been made.
  const { request_id } = draft()!
  await openShop('/shop/checkout')
  await says('배송지 정보')
  document.querySelector<HTMLElement>('#shop-consent')!.click()
  await press(PAY)
  await press('결제 완료')
  await says('상품 준비 중')
  expect(purchases().map(({ paid }) => paid)).toEqual([false, true])
  expect(draft()!.request_id).not.toBe(request_id)
})

it('lets a buyer order the same products a second time', async () => {
  for (const bought of [1, 2]) {
    fillCart()
    await (bought === 1 ? openForm() : openShop('/shop/checkout'))
    await says('배송지 정보')
    // Consent is not kept between orders, whereas the address is: the second round enters none.
    // openForm already gives consent in the first round.
    if (bought === 2) document.querySelector<HTMLElement>('#shop-consent')!.click()
    await press(PAY)
    await press('결제 완료')
    await says('상품 준비 중')
    expect(purchases()).toHaveLength(bought)
  }
})

it('saves the input during typing, and asks before people leave unsaved input', async () => {
  fillCart()
  const router = await openForm()
  await fill('주문자 이름', '한새벽')
  await vi.waitFor(() => expect(draft()!.buyer!.name).toBe('한새벽'))
  const { request_id } = draft()!

  // The server accepts drafts again after two failures, so the last push below can save "한가을" and
  // leave without a question.
  server.world.faults.push({ route: 'POST /shop/draft/', status: 500, times: 2 })
  await fill('주문자 이름', '한가을')
  await says('입력 내용 저장에 실패했습니다. 페이지를 닫지 말고 다시 시도해 주세요.')
  // Not awaited, because this navigation stays pending until the dialog is answered.
  void router.push('/elsewhere')
  await says('입력 내용을 저장하지 못했습니다. 이 페이지를 나갈까요?')
  await press('취소', document.querySelector('[role=alertdialog], [role=dialog]')!)
  expect(router.currentRoute.value.path).toBe('/shop/checkout')
  await router.push('/elsewhere')
  expect(draft()).toMatchObject({ buyer: { name: '한가을' } })
  // Changed input gets a new request_id; the remembered one belonged to the draft with "한새벽".
  expect(draft()!.request_id).not.toBe(request_id)
})

it('keeps the input while the buyer signs in again', async () => {
  fillCart()
  await openForm()
  await fill('주문자 이름', '한새벽')
  server.world.faults.push({ route: 'GET /shop/me/', status: 401, body: {}, times: 2 })
  // Browsers send a storage event with a null key when another window clears the storage. They
  // send none to the window that made the change, so the test dispatches it itself.
  const readAgain = () => window.dispatchEvent(new StorageEvent('storage', { key: null }))
  readAgain()
  await says('로그인하면 내 주문을 확인할 수 있어요')
  expect(buttons(PAY)).toEqual([])
  readAgain()
  await vi.waitFor(() => expect(field('주문자 이름').value).toBe('한새벽'))
  await settled()
})

it('keeps focus and consent while another window renews the session', async () => {
  fillCart()
  await openForm()
  const name = field('주문자 이름')
  name.focus()
  // Here only the token has changed, not the person. The check below compares the element itself,
  // so it would fail if the form were rebuilt with the same text.
  window.dispatchEvent(new StorageEvent('storage', { key: 'access_token' }))
  await settled()
  expect(document.activeElement).toBe(name)
  expect(document.querySelector('#shop-consent')!.getAttribute('aria-checked')).toBe('true')
})

it('unlocks the form when another person signs in during an order', async () => {
  fillCart()
  await openForm()
  // The purchase request is still open when the person changes. shopRequest rejects an answer that
  // arrives in another session, so no payment window may open for the new person.
  const order = server.hold('POST /shop/purchases/')
  await press(PAY)
  await server.signIn('owner')
  window.dispatchEvent(new StorageEvent('storage', { key: null }))
  await vi.waitFor(() => expect(field('주문자 이름').value).toBe('김대표'))
  order.release()
  await vi.waitFor(() => expect(field('주문자 이름').disabled).toBe(false))
  expect(document.getElementById('payment-window')).toBeNull()
})
