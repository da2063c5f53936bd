import { expect, test } from './server'
import { openAs } from './signIn'

test.use({ viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true })

test('a guardian waits for a place in a full lesson until the centre adds one', async ({ page, browser }) => {
  await openAs(page, 'member', '/center/A1/lesson/14/applications')
  await page.getByRole('combobox', { name: '회원*' }).tap()
  await page.getByRole('option', { name: '정도윤' }).tap()
  await page.getByRole('combobox', { name: '수업 시간' }).tap()
  await page.getByRole('option', { name: /10:00 ~ 11:00 · 잔여 0명/ }).tap()
  await page.getByRole('button', { name: '대기 신청하기' }).tap()
  await page.getByRole('dialog').getByRole('button', { name: '신청하기' }).tap()
  await expect(page.getByText('정원이 가득 차 대기 중입니다.')).toBeVisible()

  const office = await browser.newPage()
  await openAs(office, 'owner', '/center/A1/lesson/14/applications')
  const row = office.getByRole('article').filter({ hasText: '정도윤' })
  await row.getByRole('button', { name: '작업 더보기' }).tap()
  await office.getByRole('button', { name: '수강 확정' }).tap()
  await office.getByRole('dialog').getByRole('button', { name: '수강 확정' }).tap()
  await expect(row).toContainText('수강 확정')

  // Choosing a member changes the address under the open dialog. Back must still close only the dialog.
  await office.getByRole('button', { name: '수강 신청' }).tap()
  await office.getByRole('combobox', { name: '회원*' }).tap()
  await office.getByRole('option', { name: /알렉산드라/ }).tap()
  await expect(office).toHaveURL(/member_id=5$/)
  await expect(office.getByRole('listbox')).toHaveCount(0)
  await office.goBack()
  await expect(office.getByRole('dialog')).toHaveCount(0)
  await expect(row).toBeVisible()
  await office.close()

  await page.reload()
  await expect(page.getByText('수강이 확정되었습니다.')).toBeVisible()
})
