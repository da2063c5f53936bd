import { expect, test } from './server'
import { openAs } from './signIn'

test('a free room is found, booked every week, and released', async ({ page }) => {
  await openAs(page, 'owner', '/center/A1/extensions/space-booking')
  const next = page.getByRole('button', { name: '다음 날짜' })
  const free = page.getByRole('button', { name: /^예약 가능 연습실 B 1[12]:00$/ })
  await next.click()
  // The rooms are closed on Sundays: continue with the next day.
  await expect(free.or(page.getByText('운영하지 않는 날')).first()).toBeVisible()
  if (!(await free.count())) await next.click()
  await free.first().dblclick()
  await page.getByLabel('예약자·사용명').fill('합주 연습')
  await page.getByLabel('매주 반복').check()
  await page.getByRole('button', { name: '등록', exact: true }).dblclick()
  await expect(page.getByRole('status').filter({ hasText: /건의 일정을 저장했습니다\.$/ })).toBeVisible()

  await page.getByRole('button', { name: /^합주 연습 / }).click()
  await page.getByLabel('변경·취소 범위').click()
  await page.getByRole('option', { name: '이번부터 이후 일정' }).click()
  await page.getByRole('button', { name: '일정 취소' }).click()
  await page.getByRole('button', { name: '일정 취소' }).last().click()
  await expect(page.getByRole('status').filter({ hasText: /건의 일정을 취소했습니다\.$/ })).toBeVisible()
  await expect(page.getByRole('button', { name: /^합주 연습 / })).toHaveCount(0)

  // On the width of the smallest phones, the date still fits on one line.
  await page.setViewportSize({ width: 360, height: 640 })
  const day = page.getByRole('group', { name: '예약 날짜' })
  await expect.poll(async () => (await day.boundingBox())!.height).toBe(48)
})
