import { expect, test } from 'vitest'
import { authSession } from '../session/authSession'
import { readStoredCenterCode, rememberShopCenter, shopCenterRedirect } from './shopCenter'

test.each([
  ['C1', 'C1'],
  ['"C1"', 'C1'],
  ['{"center_code":"C2"}', 'C2'],
  ['1234', '1234'],
  ['C 1', ''],
  ['null', ''],
  [null, ''],
])('a stored centre %s is read as "%s"', (stored, code) => {
  expect(readStoredCenterCode(stored)).toBe(code)
})

test('leads signed-in people from a public order address into the centre where the order was made', () => {
  const open = (path: string) => shopCenterRedirect({ path, query: { from: 'mail' }, hash: '' })
  rememberShopCenter(77, 'C1')
  localStorage.setItem('active_center', 'C2')
  expect(open('/shop/orders/77/')).toBeUndefined()

  authSession.markLoggedIn()
  authSession.setAccess('token')
  expect(open('/shop/orders/77/')).toMatchObject({
    path: '/center/C1/shop/orders/77',
    query: { from: 'mail' },
    replace: true,
  })
  expect(open('/shop/cart')).toMatchObject({ path: '/center/C2/shop/cart' })
  expect(open('/shopping')).toBeUndefined()
  localStorage.setItem('active_center', 'not a code')
  expect(open('/shop')).toBeUndefined()
})
