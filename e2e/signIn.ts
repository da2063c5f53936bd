import type { Page } from '@playwright/test'

/** The sign-in screen alone; it leads on to wherever the person was going. */
export async function enterAccount(page: Page, username: string, { remembered = false } = {}) {
  await page.getByLabel('아이디').fill(username)
  await page.getByLabel('비밀번호', { exact: true }).fill('orvena')
  if (remembered) await page.getByLabel('자동 로그인').check()
  await page.getByRole('button', { name: '로그인' }).click()
}

/** From the sign-in screen into the account's first centre. */
export async function signIn(page: Page, username = 'owner', options = {}) {
  await enterAccount(page, username, options)
  await page.getByRole('button', { name: '선택' }).first().click()
  await page.waitForURL(/\/center\//)
}
