import { expect, test } from './server'
import { enterAccount, signIn } from './signIn'

for (const [username, home] of [
  ['owner', 'dashboard'],
  ['staff', 'dashboard'],
  ['teacher', 'dashboard'],
  ['driver', 'transport/dashboard'],
  ['member', 'mine'],
] as const)
  test(`${username} comes home after choosing a centre`, async ({ page }) => {
    await page.goto('/')
    await signIn(page, username)
    await expect(page).toHaveURL(new RegExp(`/center/A1/${home}$`))
  })

test('comes back to the same address after the session is lost, in every tab', async ({
  page,
  context,
  server,
}) => {
  await page.goto('/center/A1/member?tab=memo')
  await enterAccount(page, 'owner', { remembered: true })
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
  await enterAccount(page, 'owner')
  await expect(page).toHaveURL(/\/center\/A1\/member\?tab=memo$/)
})
