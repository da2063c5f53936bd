import { daysLater, todayInSeoul } from '../src/utils/dates'
import { expect, test } from './server'
import { openAs } from './signIn'

test.use({ viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true })

test('a guardian books a time on a phone, moves the booking and cancels it', async ({ page }) => {
  const dayAfterTomorrow = daysLater(todayInSeoul(), 2)
  await openAs(page, 'member', `/center/A1/lesson/12/reservations?date=${dayAfterTomorrow}`)
  const dialog = page.getByRole('dialog')
  const choose = async (field: string, entry: RegExp) => {
    await dialog.getByRole('combobox', { name: field }).tap()
    await page.getByRole('option', { name: entry }).tap()
  }
  await page.getByRole('button', { name: '예약하기' }).tap()
  await choose('회원 선택', /정하린/)
  await choose('예약 시간', /^15:00/)
  await dialog.getByRole('button', { name: '예약 확정' }).tap()
  await expect(page.getByText('예약 1건')).toBeVisible()

  const change = page.getByRole('button', { name: '정하린 예약 변경' })
  await change.tap()
  await expect(dialog.getByRole('combobox', { name: '회원 선택' })).toHaveValue('정하린')
  await page.goBack()
  await expect(dialog).toHaveCount(0)
  await change.tap()
  await choose('예약 시간', /^16:00/)
  await dialog.getByRole('button', { name: '변경 확정' }).tap()
  await expect(page.getByRole('article').filter({ hasText: '16:50' })).toBeVisible()

  await page.getByRole('button', { name: '정하린 예약 취소' }).tap()
  await dialog.getByRole('button', { name: '예약 취소' }).tap()
  await expect(page.getByText('예약 0건')).toBeVisible()
  await expect(dialog).toHaveCount(0)
})
