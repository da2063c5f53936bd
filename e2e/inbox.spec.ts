import { inbox } from '../local-server/tables/inbox'
import { expect, test } from './server'
import { enterAccount, openAs } from './signIn'

test('an operator posts a notice to chosen centres, and a guardian reads it and a result of another centre', async ({
  page,
  browser,
  baseURL,
}) => {
  const posted = 'https://x.example/"><img src=x onerror=window.hit=1>'
  await page.goto('/notification/platform/create')
  await enterAccount(page, 'operator')
  await page.getByRole('radio', { name: '특정 기관' }).click()
  const search = page.getByRole('textbox', { name: '기관 검색' })
  for (const center of ['새솔 미술학원', '한빛 태권도', '가온 피아노']) {
    await search.fill(center)
    await page.getByRole('checkbox', { name: center }).check()
  }
  await page.getByLabel('제목').fill(`방학 특강 ${posted}`)
  await page.getByRole('textbox', { name: '내용' }).fill('신청은 다음 주부터입니다.')
  await page.getByRole('button', { name: '보내기' }).dblclick()
  const question = page.getByRole('dialog', { name: '알림을 보낼까요?' })
  await expect(question).toContainText('3개 기관 · 전체')

  // The first response is lost.
  await page.route(
    '**/notices/manage/',
    async (route) => {
      await route.fetch()
      await route.abort()
    },
    { times: 1 },
  )
  await question.getByRole('button', { name: '보내기' }).dblclick()
  await expect(question).toContainText('저장 결과를 확인하지 못했습니다.')
  await question.getByRole('button', { name: '보내기' }).dblclick()
  await expect(page).toHaveURL(/\/notification\/platform\/\d+$/)

  const phone = await browser.newContext({
    baseURL,
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
  })
  const inbox = await phone.newPage()
  await inbox.goto('/notification/inbox')
  await enterAccount(inbox, 'member')
  const rows = inbox.getByRole('region', { name: '알림함 목록' }).getByRole('listitem')
  await expect(rows.filter({ hasText: '방학 특강' })).toHaveCount(1)
  const bell = inbox.getByRole('link', { name: '알림', exact: true })
  await expect(bell).toHaveAccessibleDescription('읽지 않은 알림 10개')
  await rows.filter({ hasText: '방학 특강' }).getByRole('button').first().tap()
  await expect(inbox.getByRole('dialog')).toContainText('신청은 다음 주부터입니다.')
  await inbox.goBack()
  await expect(inbox.getByRole('dialog')).toHaveCount(0)
  await expect(bell).toHaveAccessibleDescription('읽지 않은 알림 9개')

  // Open an entry far down in the list that leads to the other centre, then return to the same position.
  const result = rows.filter({ hasText: '새솔 미술학원' }).filter({ hasText: '평가 결과' }).nth(4)
  await expect(async () => {
    await rows.last().scrollIntoViewIfNeeded()
    await expect(result).toBeVisible({ timeout: 500 })
  }).toPass()
  await result.getByRole('button').first().tap()
  await inbox.getByRole('button', { name: '평가 결과 보기' }).tap()
  await expect(inbox).toHaveURL(/\/center\/SAE501\/evaluation-results\/113$/)
  await inbox.goBack()
  await expect(result).toBeInViewport()
  expect(await inbox.evaluate(() => 'hit' in window)).toBe(false)

  await page.getByRole('button', { name: '알림 관리', exact: true }).click()
  await page.getByRole('menuitem', { name: '게시 종료' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '게시 종료' }).dblclick()
  await expect(page.getByRole('article').filter({ hasText: '처리 · 게시 종료' })).toBeVisible()
  await page.goto('/notification/platform')
  await expect(page.getByRole('row', { name: /방학 특강/ })).toHaveCount(1)
  await inbox.getByRole('textbox', { name: '알림 검색' }).fill('방학 특강')
  await expect(inbox.getByText('검색 결과 없음')).toBeVisible()
  await phone.close()
})

test('tapping a notification while the inbox is open updates the list', async ({ page, server }) => {
  await page.goto('/notification/inbox')
  await enterAccount(page, 'member')
  const rows = page.getByRole('region', { name: '알림함 목록' }).getByRole('listitem')
  await expect(rows.first()).toBeVisible()
  const { rows: kept } = server.world.rows(inbox, '')
  const title = '방금 온 알림'
  Object.assign(kept.filter(({ user }) => user === 5)[0]!, { title })
  await expect(async () => {
    await page.evaluate(() =>
      navigator.serviceWorker.dispatchEvent(
        new MessageEvent('message', { data: { type: 'ORVENA_OPEN_INBOX' } }),
      ),
    )
    await expect(rows.filter({ hasText: title })).toHaveCount(1, { timeout: 1_000 })
  }).toPass()
})

test('choosing a filter keeps the search while the server answers slowly', async ({ page, server }) => {
  await openAs(page, 'staff', '/center/A1/notification/inbox')
  const search = page.getByRole('textbox', { name: '알림 검색' })
  await expect(page.getByRole('region', { name: '알림함 목록' }).getByRole('listitem').first()).toBeVisible()
  // The permissions are outdated by then, and load again.
  await page.clock.setFixedTime(Date.now() + 60_000)
  const permissions = server.hold('GET /staff/access/')
  await search.fill('수업')
  await Promise.race([page.waitForURL(/search=/), permissions.asked])
  await page.getByRole('checkbox', { name: '읽지 않은 알림만' }).click()
  permissions.release()
  await expect(page).toHaveURL(/unread=1/)
  await expect(search).toHaveValue('수업')
})
