import { expect, test } from './server'
import { openAs } from './signIn'

test('a prospect becomes a member', async ({ page }) => {
  await openAs(page, 'owner', '/center/A1/member')
  await page.getByRole('link', { name: '예비 회원' }).click()
  await page.getByRole('button', { name: '예비 회원 등록' }).click()
  const dialog = page.getByRole('dialog', { name: '예비 회원 등록' })
  await dialog.getByRole('textbox', { name: '이름' }).fill('윤새별')
  await dialog.getByRole('textbox', { name: '전화번호' }).fill('01055501234')
  await dialog.getByRole('textbox', { name: '비고' }).fill('가온초 2학년')
  await dialog.getByRole('button', { name: '저장' }).click()

  const row = page.getByRole('row', { name: '윤새별' })
  await row.getByRole('button', { name: '회원 전환' }).click()
  await expect(page.getByRole('textbox', { name: '이름' })).toHaveValue('윤새별')
  await expect(page.getByRole('textbox', { name: '전화번호', exact: true })).toHaveValue('010-5550-1234')
  await page.getByRole('button', { name: '저장' }).click()
  await page.getByRole('button', { name: '목록 이동' }).click()
  await page.getByRole('textbox', { name: '검색' }).fill('윤새별')
  await expect(page.getByText('총 1명')).toBeVisible()

  await page.getByRole('link', { name: '예비 회원' }).click()
  await expect(page.getByText('총 14명')).toBeVisible()
  await expect(row).toBeHidden()
})

test('going back after texting the link to a sign-up form offers no second one', async ({ page }) => {
  await openAs(page, 'owner', '/center/A1/prospect')
  await page.getByRole('button', { name: '가입 신청서 보내기' }).first().click()
  await page.getByRole('button', { name: '작성 링크 만들기' }).click()
  await page.getByRole('button', { name: '문자 작성' }).click()
  await expect(page).toHaveURL(/notification\/send$/)

  await page.goBack()
  // No dialog covers this button, and it starts an empty request.
  await page.getByRole('button', { name: '작성 요청' }).click()
  await expect(page.getByLabel('받는 사람 이름')).toHaveValue('')
})
