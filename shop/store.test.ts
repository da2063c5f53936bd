/*
 * Checks the store's cart and buyer state through its exported functions. The cart tests compare
 * the shared refs with what is in local storage, and the buyer test signs in to a local server and
 * makes one of its routes fail. Steps within a test build on each other, so their order matters.
 */
import { expect, it } from 'vitest'
import { useLocalServer } from '../tests/localServer'
import { useShop } from '../tests/shop'
import type { ShopCartLine } from './records'
import {
  addToCart,
  cartLines,
  cartTotalQuantity,
  loadShopBuyer,
  removePurchasedFromCart,
  shopBuyer,
  shopBuyerError,
  startShop,
} from './store'

const server = useLocalServer()
useShop()

const belt = { id: 'p2', name: '흰 띠', images: [], price: 5_000 }
const size = (id: string) => ({ id, name: id, price: 1_000 })
const stored = () => JSON.parse(localStorage.getItem('orvena_shop_cart') ?? 'null') as ShopCartLine[]

it('merges equal items, separates options, and limits the cart to 99 pieces of each and 30 products', () => {
  // 60 + 39 is exactly the limit of 99. The later call also replaces the stored price, so the
  // merged line costs 6,000 + 1,000 = 7,000, while option b keeps 5,000 + 1,000.
  addToCart(belt, size('a'), 60)
  addToCart({ ...belt, price: 6_000 }, size('a'), 39)
  addToCart(belt, size('b'), 1)
  expect(stored().map(({ quantity, unit_price }) => [quantity, unit_price])).toEqual([
    [99, 7_000],
    [1, 6_000],
  ])
  expect(cartTotalQuantity.value).toBe(100)
  expect(() => addToCart(belt, size('a'), 1)).toThrow('같은 상품은 99개까지 담을 수 있습니다.')
  // The two options of p2 already take two lines, so the 28 products k3 to k30 fill the cart to
  // 30.
  for (let kind = 3; kind <= 30; kind++) addToCart({ ...belt, id: `k${kind}` }, undefined, 1)
  expect(() => addToCart({ ...belt, id: 'one-more' }, undefined, 1)).toThrow(
    '상품은 30종까지 담을 수 있습니다.',
  )
  // A full cart still accepts more of a product it contains: k30 goes from 1 to 5 pieces.
  addToCart({ ...belt, id: 'k30' }, undefined, 4)
  // 99 - 100 is below 1, so that line disappears; k30 keeps 5 - 3 = 2. Option b of p2 isn't among
  // the purchased items and stays, which leaves 29 lines.
  removePurchasedFromCart([
    { product_id: 'p2', product_option_id: 'a', quantity: 100 },
    { product_id: 'k30', product_option_id: '', quantity: 3 },
  ])
  expect(cartLines.value).toHaveLength(29)
  expect(stored().at(-1)!.quantity).toBe(2)
})

it('ignores invalid lines in a stored cart, and follows changes in other windows', () => {
  const line = (fields: object) => ({ product_id: 'p1', product_option_id: '', quantity: 1, ...fields })
  // Each entry breaks one rule: quantities must be whole numbers from 1 to 99, and ids at most 100
  // letters, digits, underscores or hyphens. JSON drops the undefined option id, so that field is
  // missing when the cart is read.
  const wrong = [
    null,
    ...[0, 100, 1.5, '2'].map((quantity) => line({ quantity })),
    ...['a b', 'x'.repeat(101)].map((product_id) => line({ product_id })),
    line({ product_option_id: undefined }),
  ]
  // The eight wrong entries come first, so this also proves that filtering happens before the cut
  // to 30. The other way round, only 22 valid lines would remain.
  const right = Array.from({ length: 35 }, (_, at) => line({ product_id: `p${at}` }))
  localStorage.setItem('orvena_shop_cart', JSON.stringify([...wrong, ...right]))
  startShop()
  expect(cartLines.value).toEqual(right.slice(0, 30))

  // A browser sends no storage event to the window that made the change, so the test dispatches it
  // itself.
  localStorage.setItem('orvena_shop_cart', 'not a cart')
  window.dispatchEvent(new StorageEvent('storage', { key: 'orvena_shop_cart' }))
  expect(cartLines.value).toEqual([])
})

it('loads the buyer once, and again after another sign-in', async () => {
  // Being signed out is a normal state: no buyer, and no error text.
  expect(await loadShopBuyer()).toBeNull()
  expect(shopBuyerError.value).toBe('')
  await server.signIn('owner')
  // The second call starts while the first is still waiting and shares its request, so both get
  // the same object.
  const [first, second] = await Promise.all([loadShopBuyer(), loadShopBuyer()])
  expect(first).toBe(second)
  expect(first?.name).toBe('김대표')
  // The call without force is answered from the cache and doesn't meet the fault. The forced one
  // below does, and its failure also removes the known buyer.
  server.world.faults.push({ route: 'GET /shop/me/', status: 500, body: {} })
  expect(await loadShopBuyer()).toBe(first)

  await loadShopBuyer(true)
  expect([shopBuyer.value, shopBuyerError.value]).toEqual([
    null,
    '연결하지 못했습니다. 입력한 내용은 유지되니 잠시 후 다시 시도해 주세요.',
  ])
  await server.signIn('member')
  expect((await loadShopBuyer())?.name).toBe('정회원')
})
