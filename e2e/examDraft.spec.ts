/*
 * Takes an exam from a member's collected mistakes to that member's phone. The owner picks two
 * questions, turns them into a draft, saves it, opens it for taking and publishes it. A second
 * page with a phone's size and touch input then signs in as the member and starts the same exam.
 * The exam's title ties both halves together: it is filled in on the first page and looked up on
 * the second.
 */
import { expect, test } from './server'
import { openAs } from './signIn'

test("an exam is created from a member's mistakes, and the member can take it", async ({ page, browser }) => {
  await openAs(page, 'owner', '/center/A1/extensions/exam-builder')
  await page.getByRole('tab', { name: '오답 모아보기' }).click()
  await page.getByRole('combobox', { name: '회원 검색' }).fill('정하린')
  await page.getByRole('option', { name: '정하린' }).click()
  await page.getByRole('checkbox', { name: "'문'의 영어 단어를 쓰세요. 선택" }).check()
  await page.getByRole('button', { name: '2 페이지' }).click()
  await page.getByRole('checkbox', { name: "'발차기'의 영어 단어를 쓰세요. 선택" }).check()

  await page.getByRole('button', { name: '일괄 처리' }).click()
  await page.getByRole('menuitem', { name: '보충시험 만들기' }).click()
  const dialog = page.getByRole('dialog', { name: '보충시험 만들기' })
  // The count of 2 comes from one tick on the first page of mistakes and one on the second, so the
  // selection has to survive the change of page.
  await expect(dialog).toContainText('정하린 · 2문제')
  await dialog.getByLabel('시험명').fill('하린이 단어 다시 풀기')
  await dialog.getByRole('button', { name: '초안 만들기' }).click()
  await expect(page.getByText('2문항 · 총 2점')).toBeVisible()
  await page.getByRole('button', { name: '초안 저장' }).last().click()
  await page.getByRole('button', { name: '응시 열기' }).click()
  await page.getByRole('button', { name: '배포하기' }).click()
  await expect(page.getByText('응시 열림')).toBeVisible()

  const phone = await browser.newPage({
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
  })
  await openAs(phone, 'member', '/center/A1/exam-attempts')
  await phone.getByRole('button', { name: '하린이 단어 다시 풀기' }).tap()
  await phone.getByRole('button', { name: '정하린 이름으로 응시 시작' }).tap()
  await expect(phone.getByText("'문'의 영어 단어를 쓰세요.")).toBeVisible()
})
