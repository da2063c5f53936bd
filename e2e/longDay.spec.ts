import type { Page } from '@playwright/test'
import { expect, test } from './server'
import { enterAccount, hasEmergencies, openAs } from './signIn'

test('lists that people have left are released from memory, whatever was opened on them', async ({
  page,
}) => {
  await openAs(page, 'owner', '/center/A1/member')
  const devtools = await page.context().newCDPSession(page)
  const countElements = async () => {
    await devtools.send('HeapProfiler.collectGarbage')
    return (await devtools.send('Memory.getDOMCounters')).nodes
  }
  const dialog = page.getByRole('dialog')
  async function closeDialog() {
    await dialog.waitFor()
    await page.keyboard.press('Escape')
    await dialog.waitFor({ state: 'detached' })
  }
  async function visitLists() {
    await page.getByRole('link', { name: '회원', exact: true }).click()
    await page.getByRole('button', { name: /^정렬/ }).click()
    await closeDialog()
    await page.getByRole('button', { name: '더보기' }).click()
    await page.getByRole('menuitem', { name: '생일자 보기' }).click()
    await closeDialog()
    await page.getByRole('link', { name: '직원' }).click()
    await page.getByRole('button', { name: /^정렬/ }).click()
    await closeDialog()
  }
  await visitLists()
  const before = await countElements()
  for (let visit = 0; visit < 6; visit++) await visitLists()
  // A list that stays in memory would add more than 1,000 nodes.
  await expect.poll(async () => (await countElements()) - before).toBeLessThan(1000)
})

test('a payment gets the date on which it is saved, not that on which its form was opened', async ({
  page,
}) => {
  const evening = '2026-03-05T22:00+09:00'
  await page.clock.setFixedTime(evening)
  await openAs(page, 'owner', '/center/A1/payment/create')
  const day = page.getByRole('group', { name: '납부일', exact: true })
  await expect(day).toHaveText(/2026.*3.*5/)
  const comeBackOn = async (time: string) => {
    await page.clock.setFixedTime(time)
    await page.evaluate(() => window.dispatchEvent(new Event('focus')))
  }
  await comeBackOn('2026-03-06T09:00+09:00')
  await expect(day).toHaveText(/2026.*3.*6/)
  await page.getByRole('textbox', { name: '메모' }).fill('현금 영수증 발급')
  await comeBackOn('2026-03-07T09:00+09:00')
  await expect(page.getByRole('textbox', { name: '메모' })).toHaveValue('현금 영수증 발급')
  await expect(day).toHaveText(/2026.*3.*7/)
})

test.describe('after a new version has replaced the files that the page knows', () => {
  const noFiles = '**/assets/*.js'
  const article = (page: Page) => page.getByRole('button', { name: '이 화면 도움말' })

  test('help, the inquiry form and signing in again still work', async ({ page, server }) => {
    await page.goto('/center/A1/member/create')
    await enterAccount(page, 'owner')
    await article(page).waitFor()
    await hasEmergencies(page)
    await page.route(noFiles, (route) => route.abort())

    await article(page).click()
    await page.getByRole('dialog').getByRole('button', { name: '내용 오류 알리기' }).click()
    const inquiry = page.getByRole('dialog', { name: '1:1 문의' })
    await inquiry.getByRole('button', { name: '닫기' }).click()
    await expect(inquiry).toHaveCount(0)
    await page.getByRole('dialog').getByRole('button', { name: '닫기' }).click()
    await expect(page.getByRole('dialog')).toHaveCount(0)

    await page.getByRole('textbox', { name: '이름' }).fill('윤새별')
    server.world.faults = [
      { route: 'POST /member/', status: 401 },
      { route: 'POST /user/refresh/', status: 401 },
    ]
    await page.getByRole('button', { name: '저장', exact: true }).click()
    await page
      .getByRole('dialog', { name: '로그인이 만료되었습니다' })
      .getByLabel('비밀번호', { exact: true })
      .fill('orvena')
    await page.keyboard.press('Enter')
    await expect(page.getByText('회원 등록 완료')).toBeVisible()
  })

  test('a page without these files says so, and keeps its input until the person signs in elsewhere', async ({
    page,
    context,
    server,
  }) => {
    await page.route(/\/(SignInAgain|HelpArticleModal)-[^/]*\.js/, (route) => route.abort())
    await page.goto('/center/A1/prospect')
    await enterAccount(page, 'owner')
    await article(page).click()
    await expect(page.getByText('도움말을 불러오지 못했습니다.').first()).toBeVisible()
    await expect(page).toHaveURL(/\/prospect$/)

    await page.getByRole('button', { name: '예비 회원 등록' }).click()
    const dialog = page.getByRole('dialog', { name: '예비 회원 등록' })
    await dialog.getByRole('textbox', { name: '이름' }).fill('윤새별')
    server.world.faults = [
      { route: 'POST /member/prospect/', status: 401 },
      { route: 'POST /user/refresh/', status: 401 },
    ]
    await dialog.getByRole('button', { name: '저장', exact: true }).click()
    await expect(page.locator('#app')).toBeHidden()
    const opened = context.waitForEvent('page')
    await page.getByRole('link', { name: '새 탭에서 로그인' }).click()
    await enterAccount(await opened, 'owner')
    await expect(page.getByRole('row', { name: '윤새별' })).toBeVisible()
  })
})
