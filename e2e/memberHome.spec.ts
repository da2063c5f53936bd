import type { Page } from '@playwright/test'
import { assignments, submissions } from '../local-server/tables/assignments'
import { attendance } from '../local-server/tables/attendance'
import { expect, test } from './server'
import { openAs } from './signIn'

test.use({ viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true })

const [YOUNGER, ELDER] = [12, 15]
const choose = async (page: Page, field: string, name: string) => {
  await page.getByRole('combobox', { name: field }).tap()
  await page.getByRole('option', { name }).tap()
}

test('a guardian of two children shows a card to the reader, checks the attendance and hands in homework', async ({
  page,
  server,
}) => {
  const date = server.world.today
  const records = server.world.rows(attendance, 'A1')
  const others = records.rows.filter((row) => row.date !== date)
  records.rows.splice(0, Infinity, ...others)
  const tasks = server.world.rows(assignments, 'A1').rows
  tasks.splice(0, Infinity, ...tasks.filter(({ id }) => id === 3))

  await openAs(page, 'member', '/center/A1/mine')
  const today = page.getByRole('region', { name: '오늘 출석' })
  await expect(today).toContainText('오늘 출석 기록이 없습니다')
  await page.getByRole('button', { name: '출석카드' }).tap()
  const card = page.getByRole('img', { name: '정하린 출석카드 1012' })
  await expect(card).toBeVisible()
  expect((await card.boundingBox())!.width, 'as wide as a phone allows').toBeGreaterThan(300)
  await page.goBack()
  await expect(card).toHaveCount(0)

  const time = `${date}T14:58:00`
  records.add({ date, member_id: YOUNGER, lesson_id: 1, status: '출석', time, leave_time: null })
  await page.evaluate(() => window.dispatchEvent(new Event('focus')))
  await expect(today).toContainText('유아부14:58출석')

  await choose(page, '회원 선택', '정도윤')
  await expect(today).toContainText('오늘 출석 기록이 없습니다')
  const homework = page.getByRole('region', { name: '제출할 과제' })
  // Wait until the list of children has closed above the link.
  await homework.getByRole('link', { name: '제출할 과제' }).tap({ trial: true })
  // The link covers the whole card, so tapping its text opens all homework.
  await homework.getByText('겨루기 규칙 읽고 느낀 점 쓰기').tap({ force: true })

  await expect(page.getByRole('combobox', { name: '수업과 과제 확인 대상 선택' })).toHaveValue(/정도윤/)
  await page.getByRole('button', { name: '겨루기 규칙 읽고 느낀 점 쓰기 제출' }).tap()
  const dialog = page.getByRole('dialog')
  await expect(dialog).toContainText('제출 대상: 정도윤')
  await dialog.getByRole('textbox', { name: '제출 내용' }).fill('규칙을 지키면 안 다칩니다.')
  await dialog.getByRole('button', { name: '제출', exact: true }).dblclick()
  await expect(page.getByText('제출이 반영되었습니다.', { exact: true })).toBeVisible()
  await expect(page.getByText('미제출')).toHaveCount(0)
  const sent = server.world.rows(submissions, 'A1').rows.filter(({ assignment }) => assignment === 3)
  expect(sent).toMatchObject([{ member: ELDER, comment: '규칙을 지키면 안 다칩니다.' }])

  await page.getByRole('link', { name: '홈' }).tap()
  await choose(page, '회원 선택', '정도윤')
  await expect(homework).toContainText('제출할 과제가 없습니다')
})

test("a guardian who returns from another centre sees the first centre's children, even without a response", async ({
  page,
}) => {
  await openAs(page, 'member', '/center/A1/mine')
  const main = page.getByRole('main')
  await expect(main).toContainText('한빛 태권도')
  await page.getByRole('button', { name: '전체 메뉴 열기' }).tap()
  await page.getByRole('button', { name: '계정·설정' }).tap()
  // Use a click: two taps in such quick succession would count as a double tap.
  await page.getByText('교육기관 변경').click()
  await page.getByRole('article', { name: '새솔 미술학원' }).getByRole('button', { name: '선택' }).tap()
  // The list of centres shows the name, too.
  await page.waitForURL('**/mine')
  await expect(main).toContainText('새솔 미술학원')

  await page.route('**/center/my/', (route) => route.abort())
  // Go back by script: the browser's button skips pages on which nobody has clicked for a moment.
  const goBack = () => page.evaluate(() => history.back())
  await goBack()
  await expect(page).toHaveURL(/select-center/)
  await goBack()
  await expect(main).toContainText('한빛 태권도')
  await page.unroute('**/center/my/')
  await page.getByRole('link', { name: '출석', exact: true }).tap()
  await expect(page).toHaveURL(/A1\/mine\/attendance$/)
  expect(await page.evaluate(() => localStorage.getItem('active_center'))).toBe('A1')
})
