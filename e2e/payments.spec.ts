import { expect, test } from './server'
import { openAs } from './signIn'

test("records a member's payment for two lessons, notifies the member, and shows it on the member's page", async ({
  page,
}) => {
  await openAs(page, 'owner', '/center/A1/payment/create?member_id=2&lesson_id=3&payment_type=count')
  const items = page.getByRole('list', { name: '수업별 납부 항목' }).getByRole('listitem')
  await items.getByLabel('등록 횟수').fill('10')
  await items.getByRole('textbox', { name: '금액' }).fill('150,000원')
  await expect(items).toContainText(/기존 잔여 10회\([\d-]+까지\) \+ 이번 등록 10회 = 20회/)

  await page.getByRole('button', { name: '항목 추가' }).click()
  const second = items.nth(1)
  await second.getByRole('combobox', { name: '수업' }).click()
  await page.getByRole('option', { name: '유아부' }).click()
  // The form suggests a pass, because the last payment for this lesson was one.
  await second.getByRole('radio', { name: '기간제' }).click()
  // Correct a digit in the middle: the cursor must stay there.
  const amount = second.getByRole('textbox', { name: '금액' })
  await amount.fill('1120000')
  await amount.press('Home')
  await amount.press('Delete')
  await amount.pressSequentially('2')
  await expect(amount).toHaveValue('2,120,000')
  await expect(page.getByText('2,270,000원')).toBeVisible()
  await page.getByRole('button', { name: '저장' }).dblclick()

  const notice = page.getByRole('dialog', { name: '납부 완료 알림' })
  await notice.getByRole('button', { name: '알림 전송' }).dblclick()
  await expect(notice).toContainText('알림 전송을 요청했습니다.')
  await notice.getByRole('button', { name: '수납 목록 이동' }).click()
  await expect(page).toHaveURL(/\/payment\?payment_type=count$/)

  await page.goto('/center/A1/member/2')
  await page.getByRole('tab', { name: '납부' }).click()
  await expect(page.getByText('2,120,000원')).toHaveCount(1)
})
