import type { Page } from '@playwright/test'
import { payments } from '../local-server/tables/payments'
import { payssamConnections } from '../local-server/tables/payssam'
import { saveTable } from './saveTable'
import { expect, test } from './server'
import { openAs } from './signIn'

async function setDay(page: Page, label: string, day: string) {
  await page.getByRole('group', { name: label, exact: true }).getByRole('spinbutton').first().click()
  await page.keyboard.type(day.replaceAll('-', ''))
}
async function fillItem(page: Page, form: string, lesson: string, amount: number) {
  await page.goto(`/center/A1/payment/${form}`)
  const items = page.getByRole('list', { name: '수업별 납부 항목' })
  await items.getByRole('combobox', { name: '수업' }).click()
  await page.getByRole('option', { name: lesson }).click()
  await page.getByRole('textbox', { name: '금액' }).fill(String(amount))
}
async function savePayment(page: Page) {
  await page.getByRole('button', { name: '저장', exact: true }).click()
  await expect(page.getByText('납부가 저장되었습니다.')).toBeVisible()
}

test('every screen shows the same totals after a refund, a cancelled card payment and a payment of last year', async ({
  page,
  server,
}) => {
  const at = async (time: string) => {
    server.world.now = new Date(`${time}T10:00+09:00`)
    await page.clock.setSystemTime(server.world.now)
  }
  // Sign in first: a session of that day would have ended by now, and later tests use it again.
  await openAs(page, 'owner', '/center/A1/payment')
  await at('2026-12-01')
  server.world.rows(payments, 'A1').rows.length = 0
  server.world.rows(payssamConnections, 'A1').get(1).active = true

  await fillItem(page, 'create?member_id=15', '초등부', 120_000)
  await savePayment(page)
  await fillItem(page, 'invoices/create?member_id=20', '초등부', 130_000)
  await page.getByRole('button', { name: '청구서 보내기' }).click()
  await page.getByRole('button', { name: 'TALK 발송' }).click()
  await page.waitForURL(/\/invoices\/\d+$/)
  const bill = page.url().split('/').at(-1)!
  for (const day of ['2026-12-03', '2026-12-05']) {
    await at(day)
    await server.fetch(`http://local-server/api/payssam/bills/?center=A1&bill=${bill}`)
  }

  await at('2026-12-12')
  await page.goto('/center/A1/payment')
  await page.getByRole('row', { name: '정도윤' }).getByRole('button', { name: '수정' }).click()
  await page.getByRole('textbox', { name: '금액' }).fill('45000')
  await setDay(page, '다음 납부일', '2026-12-12')
  await page.getByRole('button', { name: '저장', exact: true }).click()
  await expect(page.getByRole('row', { name: '정도윤' })).toContainText('45,000원')

  await at('2027-01-02')
  await fillItem(page, 'create?member_id=12', '유아부', 100_000)
  await setDay(page, '납부일', '2026-12-31')
  await savePayment(page)
  await fillItem(page, 'create?member_id=13', '유아부', 90_000)
  await savePayment(page)

  const report = page.getByRole('region', { name: '수납 운영 통계' })
  await page.goto('/center/A1/statistics?month=2026-12')
  await expect(report).toContainText(/12월 · 월 전체.*145,000원.*2건/s)
  await page.goto('/center/A1/statistics')
  await expect(report).toContainText(/1월 · 오늘까지.*90,000원.*1건.*전월 2026-12-01 ~ 2026-12-02/s)

  await page.goto('/center/A1/payment')
  const more = page.getByRole('button', { name: '더보기' }).first()
  await more.click()
  await page.getByText('납부 통계').click()
  const statistics = page.getByRole('dialog', { name: '납부 통계' })
  await expect(statistics).toContainText(/이번 달 누적 납부90,000원.*전월 같은 기간 대비\+45,000원/s)
  await expect(statistics).toContainText(/기간 내 납부3건/)
  await page.keyboard.press('Escape')

  await more.click()
  await page.getByText('엑셀 다운로드').click()
  const { name, rows } = await saveTable(page)
  expect(name).toBe('기간제 수업별 최근 납부.xlsx')
  const amountAt = rows[0]!.indexOf('금액')
  expect(rows.slice(1).map((row) => row[amountAt])).toEqual(['45,000', '90,000', '100,000'])
})
