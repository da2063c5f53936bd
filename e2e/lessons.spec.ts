import { expect, test } from './server'
import { signIn } from './signIn'

test.use({ viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true })

test('two taps of a thumb lead from the lessons to taking attendance, and Back closes the menu first', async ({
  page,
}) => {
  await page.goto('/')
  await signIn(page, 'teacher')
  await page.goto('/center/A1/lesson')
  const attendance = page.getByRole('article', { name: '초등부' }).getByRole('button', { name: '출결' })
  await attendance.tap()
  await expect(page.getByRole('dialog', { name: '출결' })).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expect(page).toHaveURL(/\/lesson$/)

  await attendance.tap()
  await page.getByRole('link', { name: '출석 처리' }).tap()
  await expect(page).toHaveURL(/\/lesson\/2\/attendance\/admin$/)
  await page.goBack()
  await expect(page).toHaveURL(/\/lesson$/)
})
