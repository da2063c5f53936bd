import { expect, test } from './server'
import { enterAccount, openAs } from './signIn'

test('a new employee accepts the invitation on a phone and sees only the screens that the rights allow', async ({
  page,
  browser,
  home,
}) => {
  await openAs(page, 'owner', '/center/A1/staff/create')
  await page.getByLabel('이름').fill('윤새별')
  await page.getByLabel('주민등록번호 앞 6자리').pressSequentially('900311')
  await page.keyboard.type('2345678')
  const [answer] = await Promise.all([
    page.waitForResponse((one) => one.request().method() === 'POST' && one.url().endsWith('/staff/')),
    page.getByRole('button', { name: '저장' }).click(),
  ])
  await expect(page).toHaveURL(/\/staff$/)

  await page.goto(`/center/A1/staff/${(await answer.json()).id}`)
  await expect(page.getByText('2345678')).toHaveCount(0)
  await page.getByRole('tab', { name: '권한' }).click()
  const save = page.getByRole('button', { name: '저장' })
  const saved = page.getByText(/^권한을 저장했습니다/)
  await page.getByLabel('수업 조회').check()
  await save.click()
  await expect(saved).toBeVisible()
  await page.getByRole('button', { name: '초대' }).click()
  const link = await page.getByRole('textbox', { name: '초대 링크' }).inputValue()
  await page.keyboard.press('Escape')

  const context = await browser.newContext({ baseURL: home, viewport: { width: 390, height: 844 } })
  const phone = await context.newPage()
  const menu = phone.getByRole('navigation', { name: '모바일 내비게이션' })
  await phone.goto(link)
  await enterAccount(phone, 'newcomer')
  await phone.getByRole('button', { name: '이 계정으로 연결' }).click()
  await expect(menu.getByRole('link')).toHaveText(['홈', '수업'])

  await page.reload()
  await page.getByRole('tab', { name: '권한' }).click()
  await page.getByLabel('수업 조회').uncheck()
  await page.getByLabel('일정 조회').check()
  await save.click()
  await expect(saved).toBeVisible()
  await phone.reload()
  await expect(menu.getByRole('link')).toHaveText(['홈', '일정'])
  await context.close()
})
