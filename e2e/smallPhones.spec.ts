import type { Locator } from '@playwright/test'
import { members } from '../local-server/tables/members'
import { expect, test } from './server'
import { openAs } from './signIn'

test.use({ viewport: { width: 320, height: 740 }, hasTouch: true, isMobile: true })

/** Expects an element's content to fit. Until the fonts have been loaded, text may be wider. */
const expectToFit = (element: Locator) =>
  expect.poll(() => element.evaluate((it) => it.scrollWidth - it.clientWidth)).toBe(0)

const LONG_NAME = 'AlexandriaMontgomeryFeatherstonehaughton'
test.describe('with names of forty letters', () => {
  test.beforeEach(({ server }) => {
    for (const member of server.world.rows(members, 'A1').rows) member.name = LONG_NAME
  })

  const PAGES: { account?: string; address: string; tab?: string; text?: string }[] = [
    { address: 'extensions/grade-management/1', tab: '결과' },
    { address: 'extensions/exam-builder/1' },
    { address: 'extensions/event-participation/1' },
    { address: 'extensions/event-participation', text: '34명 · 1팀 · 35건' },
    { address: 'lesson/12/reservations', account: 'member' },
    { address: 'transport/vehicles/1' },
  ]
  for (const { account = 'owner', address, tab, text = LONG_NAME } of PAGES)
    test(`nothing is wider than the screen: ${address}`, async ({ page }) => {
      await openAs(page, account, `/center/A1/${address}`)
      if (tab) await page.getByRole('tab', { name: tab }).tap()
      const area = page.getByRole('main')
      await expect(area.getByText(text).last()).toBeVisible()
      await expectToFit(area)
    })

  test('a card without a link shows a long name whole', async ({ page }) => {
    await openAs(page, 'owner', '/center/A1/extensions/assignments/1')
    const name = page.getByRole('article').first().getByText(LONG_NAME)
    await expect(name).toBeVisible()
    await expectToFit(name)
  })

  test('the button that starts an exam says so below a long name', async ({ page }) => {
    await openAs(page, 'member', '/center/A1/exam-attempts')
    await page.getByRole('button', { name: '12월 영어 단원 평가' }).first().tap()
    const label = page.getByText(`${LONG_NAME} 이름으로 응시 시작`)
    await expect(label).toBeVisible()
    await expectToFit(label)
  })

  test('a long name leaves room for the member number where recipients are chosen', async ({ page }) => {
    await openAs(page, 'owner', '/center/A1/notification/send')
    await page.getByRole('button', { name: '전화번호 선택' }).tap()
    await expect(page.getByRole('dialog').getByText('1001', { exact: true })).toBeInViewport({ ratio: 1 })
  })

  test('on wider phones, the home page shows the payment type beside a long name', async ({ page }) => {
    await page.setViewportSize({ width: 390, height: 740 })
    await openAs(page, 'owner', '/center/A1/dashboard')
    const line = page.getByRole('listitem').filter({ hasText: '납부일 지남' }).first()
    const topOf = async (text: string) => (await line.getByText(text, { exact: true }).boundingBox())?.y
    await expect(line).toBeVisible()
    await expect.poll(async () => (await topOf('기간제')) === (await topOf(LONG_NAME))).toBe(true)
  })
})

test('a result has one link to earlier scores', async ({ page }) => {
  await openAs(page, 'owner', '/center/A1/extensions/grade-management/1')
  await page.getByRole('tab', { name: '결과' }).tap()
  const card = page.getByRole('article').filter({ hasText: '공개 상태' }).first()
  await expect(card.getByRole('link', { name: '성적 이력' })).toHaveCount(1)
})

test('the home page shows the whole names of members whose payment is due', async ({ page }) => {
  await openAs(page, 'owner', '/center/A1/dashboard')
  const line = page.getByRole('listitem').filter({ hasText: '납부일 지남' }).first()
  const name = line.locator('.truncate').first()
  await expect(name).toBeVisible()
  await expectToFit(name)
})
