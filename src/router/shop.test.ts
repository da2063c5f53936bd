/*
 * Checks which page each shop address shows, both while the shop is paused and while it is open.
 * The tests load an address through `openShop`, wait with `says` for text to appear, and then
 * inspect the links by the label of the area that contains them.
 */
import { expect, it } from 'vitest'
import { says } from '../../tests/page'
import { openShop, useShop } from '../../tests/shop'

useShop()
const linksIn = (name: string) =>
  [...document.querySelectorAll(`[aria-label="${name}"] a`)].map((link) => link.getAttribute('href'))

it.each(['/shop/products/p1', '/shop/no/such/page', '/center/A1/shop/orders/77'])(
  'says at %s that the shop is paused, and whom to ask about an order',
  async (address) => {
    const router = await openShop(address, { isPaused: true })
    await says('공동구매 운영을 잠시 중단했습니다')
    expect(router.currentRoute.value.meta.title).toBe('공동구매')
    expect(document.querySelector('section a')?.getAttribute('href')).toBe('tel:07000000000')
    // The notice brings its own `h1` under `/shop` but none under `/center`, so the count depends
    // on the address.
    expect(document.querySelectorAll('h1')).toHaveLength(address.startsWith('/center') ? 0 : 1)
    expect(linksIn('판매자 정보')).toEqual([
      'tel:07000000000',
      'mailto:shop@example.com',
      '/terms',
      '/privacy',
      'https://example.com/business',
    ])
  },
)

it('opens its own pages when the shop is open, and links back from a missing one', async () => {
  await openShop('/shop/no/such/page')
  await says('페이지를 찾을 수 없습니다')
  await says('주소를 확인하거나 상단의 상품 메뉴에서 다시 찾아주세요.')
  expect(linksIn('스토어 메뉴')).toEqual(['/shop/cart', '/shop/orders'])
})
