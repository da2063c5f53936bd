import { expect, test } from './server'
import { signIn } from './signIn'

test.use({ viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true })

test('on a phone Back closes what is open, and only then leaves the page', async ({ page }) => {
  await page.goto('/')
  await signIn(page)
  await page.goto('/center/A1/member')
  for (const _ of ['first', 'second']) {
    await page.getByRole('button', { name: '더보기' }).first().tap()
    await expect(page.getByRole('dialog')).toBeVisible()
    await page.goBack()
    await expect(page.getByRole('dialog')).toHaveCount(0)
    await expect(page).toHaveURL(/\/center\/A1\/member$/)
  }
  await page.goBack()
  await expect(page).not.toHaveURL(/\/center\/A1\/member$/)
})
