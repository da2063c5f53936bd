import { expect, test } from './server'
import { openAs } from './signIn'

test('a competition is registered, paid, scored in the hall and published, and a family reads the result', async ({
  page,
  browser,
}) => {
  // An employee without an administrator's rights, whose connection fails once.
  await openAs(page, 'staff', '/center/A1/extensions/event-participation/new')
  await page.getByLabel('행사명').fill('시범 대회')
  await page.getByRole('checkbox', { name: '참가비 확인' }).check()
  await page.getByRole('button', { name: '참가 부문 1개' }).click()
  await page.getByLabel('기본 참가비').fill('30000')
  await page.getByRole('button', { name: '등록하고 참가자 추가' }).dblclick()

  const adding = page.getByRole('dialog', { name: '참가자 추가' })
  await adding.getByLabel('회원 검색').fill('101')
  for (const name of ['정하린', '정도윤']) await adding.getByRole('checkbox', { name }).check()
  await page.route(
    /\/(people|entries)\/$/,
    async (route) => {
      await route.fetch()
      await route.abort()
    },
    { times: 2 },
  )
  const add = adding.getByRole('button', { name: '참가자 추가' })
  await add.click()
  await expect(adding.getByRole('alert')).toContainText('다시 눌러도 한 번만 처리됩니다.')
  await add.click()
  await expect(adding.getByRole('alert')).toContainText('같은 내용은 다시 눌러도 한 번만 처리되지만')
  await add.click()
  await expect(page.getByText('2건 추가')).toBeVisible()
  await expect(page.getByText('참가자 2명 · 참가 2건')).toBeVisible()

  const editor = page.getByRole('dialog')
  await page.getByRole('button', { name: '정도윤', exact: true }).click()
  await editor.getByRole('button', { name: '참가비 확인 · 미입금 30,000원' }).click()
  await editor.getByLabel('처리 금액').fill('30000')
  await editor.getByRole('button', { name: '처리 기록' }).dblclick()
  await expect(editor.getByRole('button', { name: '참가비 확인 · 입금 확인 완료' })).toBeVisible()
  await editor.getByRole('button', { name: '취소', exact: true }).click()

  // The scores are recorded on a phone.
  const address = page.url()
  const phone = await browser.newPage({
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
  })
  await openAs(phone, 'staff', address)
  await phone
    .getByRole('tab', { name: '결과' })
    .or(phone.getByRole('button', { name: '결과', exact: true }))
    .tap()
  await phone.getByRole('button', { name: '정하린', exact: true }).tap()
  for (const [name, award] of [
    ['정하린', '금상'],
    ['정도윤', '은상'],
  ] as const) {
    const record = phone.getByRole('dialog', { name })
    await record.getByRole('combobox', { name: '결과 상태' }).tap()
    await phone.getByRole('option', { name: '기록 완료' }).tap()
    await record.getByLabel('수상명').fill(award)
    await record.getByRole('button', { name: '저장하고 다음' }).tap()
  }
  await expect(phone.getByText('다음 미입력 항목이 없습니다.')).toBeVisible()

  await phone.getByRole('button', { name: '검색 결과 전체 선택' }).tap()
  await phone.getByRole('button', { name: '일괄 처리' }).tap()
  await phone
    .getByRole('menuitem', { name: '결과 공개' })
    .or(phone.getByRole('button', { name: '결과 공개' }))
    .tap()
  await phone.getByRole('button', { name: '2건 공개' }).tap()
  await expect(phone.getByText('2건의 결과를 공개했습니다.')).toBeVisible()

  const home = await browser.newPage({
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
  })
  await openAs(home, 'member', '/center/A1/event-results?member=15')
  const result = home.getByRole('article').filter({ hasText: '시범 대회' })
  await expect(result).toContainText('은상')
  const file = home.waitForEvent('download')
  await result.getByRole('button', { name: 'PDF 내려받기' }).tap()
  expect((await file).suggestedFilename()).toBe('행사_참가결과.pdf')
})

test('the calendar of a date filter opens after a date has been typed, whole or half', async ({ page }) => {
  await openAs(page, 'owner', '/center/A1/extensions/event-participation')
  await page.getByRole('button', { name: '필터' }).click()
  const panel = page.getByRole('region', { name: '필터' })
  const calendar = page.getByRole('dialog', { name: '조회 시작일 선택' })
  for (const [typed, focused] of [
    ['2026', /일/],
    ['20260507', '2026년 5월 7일 목요일'],
  ] as const) {
    await panel.getByRole('spinbutton', { name: '연도' }).first().click()
    await page.keyboard.type(typed)
    await panel.getByRole('button', { name: '조회 시작일 선택' }).click()
    await expect(calendar.getByRole('button', { name: focused }).and(page.locator(':focus'))).toBeVisible()
    await page.keyboard.press('Escape')
    await expect(calendar).toHaveCount(0)
  }
})
