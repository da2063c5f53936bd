import type { Page } from '@playwright/test'

/** From the sign-in screen into the account's first centre. */
export async function signIn(page: Page, username = 'owner') {
  await page.getByLabel('아이디').fill(username)
  await page.getByLabel('비밀번호').fill('orvena')
  await page.getByRole('button', { name: '로그인' }).click()
  await page.getByRole('button', { name: '선택' }).first().click()
  await page.waitForURL(/\/center\//)
}
