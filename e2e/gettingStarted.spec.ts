/*
 * Leads a new owner through the guide on the dashboard: open a centre, add a lesson, register a
 * member, enrol the member and take the first attendance. The guide's counter and links are the
 * thread, and the test returns to it between the steps. The steps need this order, because a
 * member can be enrolled only in a lesson that exists, and attendance needs somebody enrolled.
 */
import { todayInSeoul, weekdayOf } from '../src/utils/dates'
import { expect, test } from './server'
import { enterAccount } from './signIn'

/**
 * The lesson is put on today's weekday in Korea, whatever day the test runs. On another day, the
 * attendance screen at the end would have no lesson to show.
 */
const today = weekdayOf(todayInSeoul())

test('leads the owner of a new centre from the empty dashboard to the first attendance', async ({ page }) => {
  await page.goto('/select-center/create')
  await enterAccount(page, 'newcomer')
  await page.getByLabel('교육기관명').fill('새봄 미술학원')
  await page.getByRole('button', { name: '개설', exact: true }).click()

  const guide = page.getByRole('region', { name: '처음 시작하기' })
  await expect(guide).toContainText('0/3 완료')
  await guide.getByRole('link', { name: '수업 등록', exact: true }).click()
  await page.getByLabel('수업명').fill('초등 회화')
  await page.getByRole('checkbox', { name: today, exact: true }).press('Space')
  await page.getByRole('button', { name: '저장', exact: true }).click()
  await page.getByText('연결할 회원을 등록해 주세요.').waitFor()

  // People who stop here find the next step on the dashboard.
  await page.goto(page.url().replace(/lesson.*/, 'dashboard'))
  await expect(guide).toContainText('1/3 완료')
  await guide.getByRole('link', { name: '회원 등록', exact: true }).click()
  await page.getByLabel('이름', { exact: true }).fill('윤새봄')
  await page.getByRole('button', { name: '저장', exact: true }).click()
  await page.getByRole('button', { name: '수강 설정' }).click()
  await page.getByRole('button', { name: `윤새봄 ${today}요일 수강` }).click()
  await page.getByRole('button', { name: '저장', exact: true }).click()

  await expect(guide).toContainText('시작 안내를 완료했습니다.')
  // The finished guide must still be there after a reload, since its link to the attendance is
  // used next.
  await page.reload()
  await guide.getByRole('link', { name: '출결 화면 열기' }).click()
  await expect(page.getByText('윤새봄').first()).toBeVisible()
  await page.getByRole('button', { name: '전체 출석' }).click()
  await page.getByRole('button', { name: '저장', exact: true }).click()
  await page.getByRole('button', { name: '전송 안함' }).click()
  await guide.getByRole('button', { name: '시작 안내 숨기기' }).click()
  await expect(guide).toHaveCount(0)
  await expect(page).toHaveURL(/\/dashboard$/)
})
