import { expect, test } from './server'
import { enterAccount } from './signIn'

test('a person accepts an invitation to a centre, then creates a centre and deletes it', async ({ page }) => {
  await page.goto('/invite/MEMBER7K2Q4X')
  await enterAccount(page, 'newcomer')
  await page.getByRole('button', { name: '이 계정으로 연결' }).click()
  await expect(page).toHaveURL(/\/center\/B2\/mine$/)

  await page.goto('/select-center')
  await page.getByRole('button', { name: '교육기관 추가' }).click()
  await page.getByRole('button', { name: /^교육기관 개설/ }).click()
  await page.getByLabel('교육기관명').fill('새봄 미술학원')
  await page.getByRole('button', { name: '개설', exact: true }).click()
  await expect(page).toHaveURL(/\/dashboard\?setup=1$/)
  await expect(page.getByText('새봄 미술학원').first()).toBeVisible()

  await page.goto('/select-center')
  const card = page.getByRole('article', { name: '새봄 미술학원' })
  await card.getByRole('button', { name: '기관 메뉴' }).click()
  await page.getByRole('menuitem', { name: '기관 삭제' }).click()
  await page.getByRole('textbox', { name: '비밀번호' }).fill('orvena')
  await page.keyboard.press('Enter')
  await expect(card).toHaveCount(0)
  await expect(page.getByRole('main')).toBeFocused()
})
