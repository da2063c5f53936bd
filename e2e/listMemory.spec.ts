import { expect, test } from './server'
import { openAs } from './signIn'

test('restores a list as it was left', async ({ page }) => {
  await openAs(page, 'owner', '/center/A1/member')
  const second = page.locator('button', { hasText: /^\s*2\s*$/ })
  const row = page.locator('tbody tr').nth(8)
  const firstPage = await row.textContent()
  await second.click()
  await expect(row).not.toHaveText(firstPage!)
  const name = await row.textContent()
  const scroller = page.locator('main')
  await scroller.evaluate((element) => element.scrollTo({ top: 200 }))

  await page.getByRole('link', { name: '직원' }).click()
  await expect(page).toHaveURL(/staff/)
  await page.goBack()
  await expect(second).toHaveAttribute('aria-current', 'page')
  await expect(row).toHaveText(name!)
  await expect.poll(() => scroller.evaluate((element) => element.scrollTop)).toBe(200)
})
