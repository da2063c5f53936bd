import type { Page } from '@playwright/test'
import { lessons } from '../local-server/tables/lessons'
import { expect, test } from './server'
import { openAs } from './signIn'

/** Returns the highest number of matching elements that were on the page at the same time, even between two frames. */
async function countMost(page: Page, selector: string) {
  await page.evaluate((kind) => {
    const seen = { most: 0 }
    const count = () => (seen.most = Math.max(seen.most, document.querySelectorAll(kind).length))
    new MutationObserver(count).observe(document, { childList: true, subtree: true })
    Object.assign(window, { seen })
  }, selector)
  return () => page.evaluate(() => (window as unknown as { seen: { most: number } }).seen.most)
}

test('a menu of a thousand employees draws only the visible ones and opens at the selected one', async ({
  page,
}) => {
  await page.route('**/evaluation-sheets/settings/', async (route) => {
    const response = await route.fetch()
    const staff = Array.from({ length: 1000 }, (_, at) => ({ id: at + 1, name: `직원 ${at + 1}` }))
    await route.fulfill({ response, json: { ...(await response.json()), staff } })
  })
  await openAs(page, 'owner', '/center/A1/extensions/evaluation-sheets')
  await page.getByRole('button', { name: '필터' }).click()
  const most = await countMost(page, '[role=option]')
  const menu = page.getByRole('combobox', { name: '평가 담당자' })
  await menu.click()
  await expect(page.getByRole('option', { name: '직원 1', exact: true })).toBeVisible()
  await page.keyboard.type('직원 700')
  await page.getByRole('option', { name: '직원 700' }).click()
  await expect(menu).toHaveText('직원 700')
  await menu.click()
  await expect(page.getByRole('option', { name: '직원 700' })).toBeInViewport()
  expect(await most()).toBeLessThan(60)
})

test('choosing the payer among a thousand members draws only a few of them', async ({ page }) => {
  await page.route('**/member/?compact=1', async (route) => {
    const response = await route.fetch()
    const [one] = await response.json()
    const members = Array.from({ length: 1000 }, (_, at) => ({ ...one, id: at + 1, name: `회원 ${at + 1}` }))
    await route.fulfill({ response, json: members })
  })
  await openAs(page, 'owner', '/center/A1/payment/create')
  const most = await countMost(page, '[role=option]')
  const field = page.getByRole('combobox', { name: '회원 선택' })
  await field.click()
  await expect(page.getByRole('option', { name: /^회원 20\b/ })).toBeAttached()
  await field.pressSequentially('회원 700')
  await page.getByRole('option', { name: /^회원 700\b/ }).click()
  await expect(field).toHaveValue(/^회원 700\b/)
  expect(await most()).toBeLessThan(60)
})

test('a roster of six hundred draws only the rows near the screen, and saves all of them', async ({
  page,
  server,
}) => {
  server.world.rows(lessons, 'A1').get(2).lesson_days = '월,화,수,목,금,토,일'
  await page.route('**/lesson/2/attendance/?attendance_date=*', async (route) => {
    const response = await route.fetch()
    const answer = await response.json()
    const records = Array.from({ length: 600 }, (_, at) => ({
      ...answer.records[0],
      member_id: at + 1,
      member_name: `회원 ${at + 1}`,
      attendance_days: [...'월화수목금토일'],
      status: '미선택',
    }))
    await route.fulfill({ response, json: { ...answer, records } })
  })
  await openAs(page, 'owner', '/center/A1/lesson/2/attendance/admin')
  const rows = page.getByRole('region', { name: '출결 대상', exact: true }).locator('tbody tr')
  await expect(rows.first()).toContainText('회원 1')
  expect(await rows.count()).toBeLessThan(200)
  await page.getByRole('button', { name: '전체 출석/해제' }).click()
  const sent = page.waitForRequest(
    (request) => request.method() === 'POST' && request.url().endsWith('/attendance/'),
  )
  await page.getByRole('button', { name: '저장' }).click()
  expect(JSON.stringify((await sent).postDataJSON()).match(/출석/g)).toHaveLength(600)
})
