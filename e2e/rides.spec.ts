import { isInSight } from './phoneKeyboard'
import { expect, test } from './server'
import { openAs } from './signIn'

test.use({ viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true })

test('a driver records a child on a phone, sees the record after a lost response, and undoes it', async ({
  page,
}) => {
  await openAs(page, 'driver', '/center/A1/transport/dashboard')
  await page.getByRole('link', { name: '지금 처리' }).tap()
  await page.getByLabel('다음 회차 자동선택').tap()
  await page.getByRole('button', { name: '전체' }).first().tap()
  await page.getByRole('button', { name: '보기 설정' }).tap()
  await page.getByLabel('이름 또는 위치 검색').fill('정류장')
  const child = page.getByRole('listitem').filter({ hasText: /정도윤.*위치/ })

  let sent = 0
  await page.route('**/transport/boarding/*/', async (route) => {
    sent++
    await route.fetch()
    await route.abort()
  })
  await child.getByRole('button', { name: '탑승', exact: true }).tap()
  await expect(page.getByText('승하차를 처리하지 못했습니다.').first()).toBeVisible()
  await expect(child).toContainText('완료')
  await expect(child.getByRole('button', { name: '탑승', exact: true })).toBeDisabled()
  expect(sent).toBe(1)

  await child.getByRole('button', { name: '탑승 취소' }).tap()
  await page.getByRole('button', { name: '확인' }).tap()
  await expect(page.getByText('정도윤 탑승을 취소했습니다.').first()).toBeVisible()
  await expect(child).toContainText('대기')
})

test('passengers who are still expected are visible first, even on a phone held sideways', async ({
  page,
}) => {
  await page.setViewportSize({ width: 844, height: 340 })
  await openAs(page, 'driver', '/center/A1/transport/boarding')
  const record = page.getByRole('button', { name: '탑승', exact: true }).first()
  await expect.poll(() => isInSight(record)).toBe(true)
})
