import type { Page } from '@playwright/test'
import { expect, test } from './server'

async function signIn(page: Page, username: string) {
  await page.getByLabel('아이디').fill(username)
  await page.getByLabel('비밀번호', { exact: true }).fill('orvena')
  await page.getByRole('button', { name: '로그인', exact: true }).click()
}

for (const [username, home] of [
  ['owner', 'dashboard'],
  ['staff', 'dashboard'],
  ['teacher', 'dashboard'],
  ['driver', 'dashboard'],
  ['member', 'mine'],
] as const)
  test(`${username} comes home after choosing a centre`, async ({ page }) => {
    await page.goto('/')
    await signIn(page, username)
    await page.getByRole('button', { name: '선택' }).first().click()
    await expect(page).toHaveURL(new RegExp(`/center/A1/${home}$`))
  })

test('comes back to the same address after the session is lost, in every tab', async ({ page, context, server }) => {
  await page.goto('/center/A1/member?tab=memo')
  await signIn(page, 'owner')
  await expect(page).toHaveURL(/\/center\/A1\/member\?tab=memo$/)
  const other = await context.newPage()
  await other.goto('/center/A1/member')
  await expect(other).toHaveURL(/\/center\/A1\/member$/)

  // The access tokens have run out, and the server renews none.
  server.world.now = new Date(Date.now() + 16 * 60_000)
  server.world.faults = [{ route: 'POST /user/refresh/', status: 401 }]
  await page.getByRole('textbox', { name: '검색' }).fill('김')
  await expect(page).toHaveURL(/\/login\?next=/)
  await expect(other).toHaveURL(/\/login\?next=/)
  await signIn(page, 'owner')
  await expect(page).toHaveURL(/\/center\/A1\/member\?tab=memo$/)
})
