/*
 * Checks the cart page against a local test server. fillCart prepares the browser's cart before
 * openShop opens the page, and the totals shown come from the server's product rows. Tests change
 * those rows, delay a response or queue a fault to reach the rarer states.
 */
import { expect, it, vi } from 'vitest'
import { shopProducts } from '../local-server/tables/shop'
import { useLocalServer } from '../tests/localServer'
import { button, buttons, field, fill, press, says } from '../tests/page'
import { fillCart, openShop, useShop } from '../tests/shop'
import { cartLines } from './store'

const server = useLocalServer()
useShop()
const quantity = () => field('흰 띠 1 수량')
const total = () => [...document.querySelectorAll('dl dd')].at(-1)!.textContent

it('shows the cart’s price from the server, and loads it again after each change', async () => {
  fillCart({ quantity: 2 })
  // The quote for 2 items is answered only after the one for 4 is on screen: 4 × 5,000 + 3,000
  // delivery = 23,000. For 20 items, delivery is free and the total is 100,000.
  const early = server.hold('POST /shop/quote/')
  await openShop('/shop/cart')
  await says('상품 금액은 최근 확인한 가격이며, 최종 금액은 확인 후 반영됩니다.')
  await fill(quantity(), '4')
  await vi.waitFor(() => expect(total()).toBe('23,000원'))
  early.release()
  await fill(quantity(), '20')
  await vi.waitFor(() => expect(total()).toBe('100,000원'))
  await says('무료')
  expect(buttons('주문하기')).toEqual([])
  await says('로그인하고 주문을 이어가세요')
  expect(button('오르베나 계정으로 로그인').getAttribute('href')).toBe('/login?next=%2Fshop%2Fcart')
})

it.each(['', '0', '100', '1.5'])(
  'ignores the quantity "%s" and restores the last valid one',
  async (text) => {
    fillCart({ quantity: 7 })
    await openShop('/shop/cart')
    await fill(quantity(), text)
    expect(cartLines.value[0]!.quantity).toBe(7)
    // The cart still holds 7 while the field has the invalid text; the field returns to that
    // number on blur.
    quantity().dispatchEvent(new FocusEvent('blur'))
    await vi.waitFor(() => expect(quantity().value).toBe('7'))
  },
)

it('names products that are no longer sold', async () => {
  fillCart()
  server.world.rows(shopProducts).rows.find(({ name }) => name === '흰 띠 1')!.available = false
  await openShop('/shop/cart')
  await says('구매할 수 없는 상품이 있습니다: 흰 띠 1')
})

it('says when the price could not be loaded, and shows an empty cart after the last item is removed', async () => {
  fillCart()
  server.world.faults.push({ route: 'POST /shop/quote/', status: 500, body: {} })
  await openShop('/shop/cart')
  await vi.waitFor(() => expect(total()).toBe('확인 필요'))
  await press('다시 시도')
  await vi.waitFor(() => expect(total()).toBe('8,000원'))
  await press('흰 띠 1 삭제')
  await says('장바구니가 비어 있습니다. 상품을 먼저 담아주세요.')
})
