import { participants } from '../local-server/tables/exams'
import { expect, test } from './server'
import { openAs } from './signIn'

test("a member's answers survive a lost connection and a reload during an exam on a phone", async ({
  browser,
  server,
}) => {
  const page = await browser.newPage({
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
  })
  await openAs(page, 'member', '/center/A1/exam-attempts')
  await page
    .getByRole('article')
    .filter({ hasText: '12월 영어 단원 평가' })
    .filter({ hasText: '정하린' })
    .getByRole('button', { name: '12월 영어 단원 평가' })
    .tap()
  await page.getByRole('button', { name: '정하린 이름으로 응시 시작' }).tap()
  await expect(page.getByRole('timer')).toContainText(/남은 시간 (40:00|39:\d\d)/)
  await page.getByText('2. At seven').tap()
  await expect(page.getByText('저장 완료')).toBeVisible()

  // The server receives the first text, but its response is lost. Later requests never leave the phone.
  const saves = '**/exam-builder/attempts/*/'
  await page.route(
    saves,
    async (route) => {
      await route.fetch()
      await route.abort()
    },
    { times: 1 },
  )
  await page.getByRole('button', { name: '5번 문제' }).tap()
  const essay = page.getByLabel('5번 답안')
  await essay.fill('일곱 시에 일어났다.')
  await expect(page.getByText('연결 확인 필요')).toBeVisible()
  await page.context().setOffline(true)
  await essay.fill('일곱 시에 일어났다. 아침을 먹었다.')
  await expect(page.getByText('연결 확인 필요')).toBeVisible()
  await page.context().setOffline(false)
  await expect(page.getByText('저장 완료')).toBeVisible()

  await page.route(saves, (route) => (route.request().method() === 'POST' ? route.abort() : route.continue()))
  await essay.fill('일곱 시에 일어났다. 아침을 먹었다. 학교에 갔다.')
  await expect(page.getByText('연결 확인 필요')).toBeVisible()
  page.once('dialog', (question) => question.accept())
  await page.reload()
  await page.getByRole('button', { name: '5번 문제' }).tap()
  await expect(essay).toHaveValue('일곱 시에 일어났다. 아침을 먹었다. 학교에 갔다.')
  await expect(page.getByText('연결 확인 필요')).toBeVisible()
  await page.unroute(saves)
  await expect(page.getByText('저장 완료')).toBeVisible()

  await page.getByRole('button', { name: '제출하기' }).tap()
  const dialog = page.getByRole('dialog', { name: '답안을 제출할까요?' })
  await expect(dialog).toContainText('아직 답하지 않은 문제가 3개 있습니다.')
  await dialog.getByRole('button', { name: '제출', exact: true }).tap()
  await expect(page.getByText('제출을 완료했습니다.')).toBeVisible()
  await expect(page.getByText('저장하지 못한 문항')).toHaveCount(0)
  const taken = server.world
    .rows(participants, 'A1')
    .rows.find((row) => row.exam === 1 && row.member_id === 12)!
  expect(taken.state).toBe('submitted')
  expect(Object.values(taken.answers)).toEqual(['c2', '일곱 시에 일어났다. 아침을 먹었다. 학교에 갔다.'])
})
