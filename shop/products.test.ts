/*
 * Checks the product list and the product page, up to the point where something is in the cart.
 * The list keeps its state in the address, so these tests compare the router's query with what is
 * on screen. The others hold or fail single responses, to show what buyers see and can press in
 * the meantime.
 */
import { expect, it, vi } from 'vitest'
import { shopProducts } from '../local-server/tables/shop'
import { settled, useLocalServer } from '../tests/localServer'
import { button, buttons, field, fill, press, says } from '../tests/page'
import { openShop, useShop } from '../tests/shop'
import { cartLines, saveCartLines } from './store'

const server = useLocalServer()
useShop()

const names = () => [...document.querySelectorAll('main li a')].map((card) => card.textContent!.trim())
const product = (id: number) => server.world.rows(shopProducts).get(id)

it('keeps search, category and page in the address, so that Back shows what was there', async () => {
  const router = await openShop('/shop?page=3')
  await says('3 / 21 페이지')
  await fill(field('상품 검색'), '띠')
  // A new search drops page=3, since that page may not exist among the results.
  await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toBe('/shop?q=%EB%9D%A0'))
  await says('흰 띠 1')
  await press('도복·무도 용품 › 띠')
  await press('2페이지')
  await says('2 / 4 페이지')
  expect(router.currentRoute.value.query).toEqual({ q: '띠', category: 'belt', page: '2' })
  // Goes back one step, from page 2 to page 1, with the search and category still applied.
  router.back()
  await says('1 / 4 페이지')
  expect(names()[0]).toContain('흰 띠 1')

  await fill(field('상품 검색'), '없는 물건')
  await says('검색한 상품이 없습니다')
  await press('전체 상품 보기')
  await says('1 / 21 페이지')
})

it.each([
  ['/shop?category=belt', '전체'],
  ['/shop', '다음 페이지'],
  ['/shop?q=없는 물건', '전체 상품 보기'],
])('from %s, searches for what was typed right after pressing %s', async (address, pressed) => {
  const router = await openShop(address)
  await vi.waitFor(() => expect(button(pressed).disabled).toBe(false))
  // Clicks without waiting, so that typing starts while the click's navigation may still be
  // running. The final query must contain the search alone, without a category or page from the
  // click.
  button(pressed).click()
  await fill(field('상품 검색'), '기본 도복')
  await vi.waitFor(() => expect(router.currentRoute.value.query).toEqual({ q: '기본 도복' }))
})

it('keeps the same search field during typing at /shop/, where links lead', async () => {
  const router = await openShop('/shop/')
  const search = field('상품 검색')
  await fill(search, '띠')
  await vi.waitFor(() => expect(router.currentRoute.value.query).toEqual({ q: '띠' }))
  // Compares the element, not its text: a field that was replaced during typing would lose the
  // focus.
  expect(field('상품 검색')).toBe(search)
})

it('keeps the products on screen when the next page fails, and offers to try again', async () => {
  await openShop('/shop')
  await says('여름 도복 1')
  // Only the next request for the list fails; the retry below gets page 2.
  server.world.faults.push({ route: 'GET /shop/products/', status: 500, body: {} })
  await press('다음 페이지')
  await says('연결하지 못했습니다.')
  await says('여름 도복 1')
  await press('다시 시도')
  await says('2 / 21 페이지')
})

it('limits the quantity to the stock', async () => {
  Object.assign(product(2), { stock: 5 })
  await openShop('/shop/products/p2')
  // With a stock of 5, the first 3 fit, another 3 would make 6 and are refused, and 2 more make
  // exactly 5. Both additions end up in one cart line.
  for (const [pieces, answer] of [
    ['2.5', '수량은 1개부터 99개까지 선택해 주세요.'],
    ['3', '장바구니에 담았습니다.'],
    ['3', '장바구니에 담긴 수량을 포함해 5개까지 구매할 수 있습니다.'],
    ['2', '장바구니에 담았습니다.'],
  ] as const) {
    await fill('수량', pieces)
    await press('장바구니 담기')
    await says(answer)
  }
  expect(cartLines.value.map(({ quantity }) => quantity)).toEqual([5])
})

it('requires an option before a product goes into the cart', async () => {
  saveCartLines([])
  await openShop('/shop/products/p3')
  await press('장바구니 담기')
  await says('상품 옵션을 선택해 주세요.')
  expect(cartLines.value).toEqual([])
  const options = document.querySelector('[role=combobox]:not([aria-label])')!
  // Enter opens the list of options, and Enter on an option chooses it, so this also covers use by
  // keyboard.
  options.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  const option = await vi.waitFor(() => button('대'))
  option.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  await vi.waitFor(() => expect(options.textContent).toBe('대'))
  await press('장바구니 담기')
  await says('장바구니에 담았습니다.')
  expect(cartLines.value[0]).toMatchObject({ product_option_id: 'o3', option_name: '대' })
})

it('shows the list’s data at once, and enables ordering when the full product is loaded', async () => {
  await openShop('/shop')
  await says('수료증')
  // Holds back the full product. Until it arrives, the page has only the list's data and the order
  // button stays disabled.
  const whole = server.hold('GET /shop/products/{id}/')
  await press(new RegExp(`^${product(9).name}`))
  await vi.waitFor(() => expect(button('상품 확인 중').disabled).toBe(true))
  whole.release()
  await vi.waitFor(() => expect(button('장바구니 담기').disabled).toBe(false))
  await says('단체 주문은 한 번에 포장해 드립니다.')
})

it('shows nothing of a removed product, even if its summary arrives late', async () => {
  // The summary is released after the 404 has been shown. It must not bring back a product that
  // can be ordered.
  const late = server.hold('GET /shop/products/{id}/summary/')
  server.world.faults.push({
    route: 'GET /shop/products/{id}/',
    status: 404,
    body: { detail: '판매가 끝난 상품입니다.' },
  })
  await openShop('/shop/products/p2')
  await says('판매가 끝난 상품입니다.')
  late.release()
  // Waits until the late summary has been handled; the check would otherwise pass before it could
  // do harm.
  await settled()
  expect(buttons('장바구니 담기')).toEqual([])
})
