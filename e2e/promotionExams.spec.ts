import { rubrics } from '../local-server/tables/rankExams'
import { expect, test } from './server'
import { openAs } from './signIn'

const PHONE = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true }
const EXAM = '/center/A1/extensions/rank-exams/1'

test('an examiner enters scores during the exam, the results are confirmed, and a family reads them', async ({
  page,
  browser,
}) => {
  const examiner = await browser.newPage(PHONE)
  await openAs(examiner, 'teacher', EXAM)
  await examiner.getByRole('button', { name: '이어서 채점' }).tap()
  const scores = { '기본 동작': '28', 품새: '35.5', 겨루기: '17', '예절과 태도': '10' }
  for (const [item, points] of Object.entries(scores))
    await examiner.getByRole('spinbutton', { name: `${item} 점수` }).fill(points)
  await examiner.route(
    /\/entries\/\d+\/$/,
    async (route) => {
      await route.fetch()
      await route.abort()
    },
    { times: 1 },
  )
  const next = examiner.getByRole('button', { name: '완료하고 다음' })
  await next.tap()
  await expect(examiner.getByRole('alert')).toContainText('다시 저장해 주세요')
  // Tap something else first: a second tap on the same button would count as a double tap.
  await examiner.getByRole('alert').tap()
  await next.tap()
  await expect(examiner.getByRole('form', { name: '임지우 채점' })).toHaveCount(0)
  await expect(examiner.getByRole('form', { name: /채점$/ })).toContainText('저장됨')

  await openAs(page, 'owner', EXAM)
  await page.getByRole('button', { name: '결과 확인' }).click()
  await page.getByRole('button', { name: '결과 확정 · 11명' }).click()
  await page.getByRole('button', { name: '결과 확정·승급 반영' }).click()
  await page.getByRole('button', { name: '결과 공개 · 11명' }).click()
  await expect(page.getByRole('dialog').getByRole('article')).toContainText('총점')
  await page.getByRole('button', { name: '선택 11명에게 결과 공개' }).click()
  await expect(page.getByText('확정 11명 · 공개 11명')).toBeVisible()

  await page.getByRole('button', { name: '심사 더보기' }).click()
  const printed = page
    .waitForEvent('popup')
    .then((popup) => Promise.any([popup.waitForEvent('download'), popup.waitForURL(/^blob:/)]))
  await page.getByRole('menuitem', { name: '결과표 PDF·인쇄' }).click()
  await printed

  const family = await browser.newPage(PHONE)
  await openAs(family, 'member', '/center/A1/exam-results')
  await family.getByRole('button', { name: '정하린 · 겨울 정기 승급심사' }).tap()
  await expect(family.getByRole('article').filter({ hasText: '심사 당시' })).toBeVisible()
})

test('an exam without scoring criteria leads to the score sheets', async ({ page, server }) => {
  server.world.rows(rubrics, 'A1').rows.length = 0
  await openAs(page, 'owner', '/center/A1/extensions/rank-exams/3')
  await page.getByRole('button', { name: '평가표 준비' }).click()
  await page.getByRole('button', { name: '기술 확인 예시 사용' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '저장' }).click()
  await expect(page.getByRole('button', { name: '심사 등록' })).toBeEnabled()
})
