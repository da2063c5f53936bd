import { expect, test } from './server.ts'
import { openAs } from './signIn.ts'

test('a customer who looks for an earlier order reads that the shop is paused, and whom to call', async ({
  page,
}) => {
  for (const open of [
    () => page.goto('/shop/orders/local-1'),
    () => openAs(page, 'owner', '/center/A1/shop/orders/local-1'),
  ]) {
    await open()
    await expect(page.getByRole('heading', { name: '공동구매 운영을 잠시 중단했습니다' })).toBeInViewport()
    await expect(page.getByRole('link', { name: '070-0000-0000', exact: true })).toBeInViewport()
  }
  await expect(page.getByRole('link', { name: '편의도구' })).toBeVisible()
  await expect(page.getByRole('link', { name: '공동구매' })).toHaveCount(0)
})
