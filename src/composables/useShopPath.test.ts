import { expect, test } from 'vitest'
import { mountApp } from '../../tests/mountApp'
import { useShopPath } from './useShopPath'

test.each([
  ['/center/C1/shop/orders', 'cart', '/center/C1/shop/cart'],
  ['/center/C1/shop/orders', undefined, '/center/C1/shop'],
  ['/shop/cart', '/orders/5', '/shop/orders/5'],
])('from %s, the shop page "%s" is %s', async (address, sub, path) => {
  const Link = { setup: () => ({ path: useShopPath().shopPath(sub) }), template: '<i>{{ path }}</i>' }
  const { wrapper } = await mountApp(Link, {}, address)
  expect(wrapper.get('i').text()).toBe(path)
})
