import { entries } from '../local-server/tables/evaluations'
import { members } from '../local-server/tables/members'
import { pressAgain } from './pressAgain'
import { expect, test } from './server'
import { openAs } from './signIn'

test('a teacher writes an evaluation, publishes it, and the family reads and keeps it', async ({
  page,
  browser,
}) => {
  await openAs(page, 'teacher', '/center/A1/extensions/evaluation-sheets/2?member=12')
  const entry = page.getByRole('region', { name: '정하린 평가' })
  await entry.getByLabel('기본 동작 점수').fill('9.5')
  await entry.getByLabel('종합 의견', { exact: true }).fill('발차기가 높아졌어요.')

  // The first response is lost. The same button saves again, then opens the next member.
  await page.route(
    /\/entries\/\d+\/$/,
    async (route) => {
      await route.fetch()
      await route.abort()
    },
    { times: 1 },
  )
  await entry.getByRole('button', { name: '완료하고 다음' }).click()
  await expect(entry.getByRole('alert')).toContainText('다시 저장해 주세요')
  await pressAgain(entry.getByRole('button', { name: '완료하고 다음' }))
  await expect(entry).toHaveCount(0)
  await expect(page.getByRole('region', { name: /평가$/ })).toContainText('아직 작성하지 않았습니다.')

  await page.getByRole('tab', { name: '결과' }).click()
  await page.getByRole('checkbox', { name: '정하린 결과 선택' }).click()
  await page.getByRole('button', { name: '일괄 처리' }).click()
  await page.getByRole('menuitem', { name: '결과 공개' }).click()
  const dialog = page.getByRole('dialog', { name: '결과 공개' })
  await expect(dialog.getByRole('article')).toContainText('발차기가 높아졌어요.')
  await dialog.getByRole('button', { name: '1명 공개' }).click()
  await expect(page.getByRole('status').filter({ hasText: '1명의 결과를 공개했습니다.' })).toBeVisible()

  const phone = await browser.newPage({
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
  })
  await openAs(phone, 'member', '/center/A1/evaluation-results')
  await phone
    .getByRole('article')
    .filter({ hasText: '정하린' })
    .filter({ hasText: '상반기 종합 성장 평가' })
    .first()
    .getByRole('button')
    .first()
    .tap()
  await expect(phone.getByRole('article').filter({ hasText: '발차기가 높아졌어요.' })).toBeVisible()
  const file = phone.waitForEvent('download')
  await phone.getByRole('button', { name: 'PDF 내려받기' }).tap()
  expect((await file).suggestedFilename()).toMatch(/^정하린-.*성장 평가.*\.pdf$/)
})

test.describe('on a phone', () => {
  test.use({ viewport: { width: 360, height: 740 }, hasTouch: true, isMobile: true })

  test('the result of a save is shown beside its button, and a missing reason is requested', async ({
    page,
    server,
  }) => {
    const published = server.world
      .rows(entries, 'A1')
      .rows.find((row) => row.evaluation === 1 && row.published_at)!
    await openAs(page, 'owner', `/center/A1/extensions/evaluation-sheets/1?member=${published.member_id}`)
    const reason = page.getByRole('textbox', { name: '평가 사유' })
    const save = page.getByRole('button', { name: '임시 저장' })
    await save.tap()
    await expect(page.getByText('사유를 입력해 주세요.')).toBeInViewport()
    await expect(reason).toBeFocused()
    await reason.fill('오타 수정')
    // Tap something else first: two taps on the same button would count as a double tap, which saves once.
    await page.getByRole('spinbutton').first().tap()
    await save.tap()
    await expect(page.getByText('임시 저장했습니다.')).toBeInViewport()

    await page.getByRole('button', { name: '평가 제외' }).tap()
    await expect(reason).toBeFocused()
  })

  test('a long name stays inside its card among the results', async ({ page, server }) => {
    const [first] = server.world.rows(entries, 'A1').rows.filter(({ evaluation }) => evaluation === 2)
    const name = '알렉산드라 마리아 김 로드리게스 데 라 크루스 이 산토스 페르난데스'
    server.world.rows(members, 'A1').get(first!.member_id).name = name
    await openAs(page, 'owner', '/center/A1/extensions/evaluation-sheets/2')
    await page.getByRole('tab', { name: '결과' }).tap()
    const link = page.getByRole('button', { name, exact: true })
    const [inner, outer] = [await link.boundingBox(), await page.getByRole('article').first().boundingBox()]
    expect(inner!.x + inner!.width).toBeLessThanOrEqual(outer!.x + outer!.width)
  })
})
