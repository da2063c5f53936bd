import { expect, test } from './server'
import { openAs } from './signIn'

test('a bill is sent only once although its response is lost, paid by phone and cancelled', async ({
  page,
  context,
}) => {
  await openAs(page, 'owner', '/center/B2/payment/invoices')
  await page.getByRole('button', { name: '금액 정렬' }).click()
  await expect(page).toHaveURL(/invoices$/)
  const amounts = page.locator('tbody tr td:nth-child(3)')
  await expect(amounts.first()).toHaveText('120,000원')
  const count = await amounts.count()
  await page.getByRole('link', { name: /로드리게스/ }).click()
  await expect(page.getByText('형제 할인을 적용했습니다.')).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('columnheader', { name: '금액' })).toHaveAttribute('aria-sort', 'ascending')

  await page.getByRole('link', { name: '청구서 보내기' }).click()
  await page.getByRole('combobox', { name: '수강생 선택' }).fill('1002')
  await page.getByRole('option').first().click()
  await expect(page.getByLabel('청구서 수신번호')).toHaveValue(/^010-/)
  const item = page.getByRole('list', { name: '수업별 납부 항목' }).getByRole('listitem')
  await item.getByRole('combobox', { name: '수업' }).click()
  await page.getByRole('option', { name: '초등부' }).click()
  await item.getByRole('textbox', { name: '금액' }).fill('99,000원')
  // The server creates the bill, but its response is lost.
  let api = ''
  await page.route('**/payssam/invoices/', async (route) => {
    if (route.request().method() !== 'POST') return route.fallback()
    api = route
      .request()
      .url()
      .replace(/payment\/payssam.*/, '')
    await route.fetch()
    await route.abort()
  })
  await page.getByRole('button', { name: '청구서 보내기' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'TALK 발송' }).dblclick()
  await expect(page.getByText('접수 결과를 확인하지 못했습니다.')).toBeVisible()
  await page.unroute('**/payssam/invoices/')
  page.on('dialog', (question) => question.accept())
  await page.reload()
  await expect(page.getByRole('heading', { name: /99,000원/ })).toBeVisible()
  await expect(page.getByText('결제 대기', { exact: true })).toBeVisible()

  const phone = await context.newPage()
  await phone.goto(`${api}payssam/bills/?center=B2`)
  await phone.getByRole('link', { name: /99,000원 결제하기/ }).click()
  await phone.close()
  await page.evaluate(() => window.dispatchEvent(new Event('focus')))
  await expect(page.getByText('청구서 상태가 갱신되었습니다. 현재 결제 완료 상태입니다.')).toBeVisible()

  await page.getByRole('button', { name: '청구서 관리' }).click()
  await page.getByRole('menuitem', { name: '결제 취소' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '결제 취소' }).dblclick()
  await expect(page.getByText('취소 반영 완료')).toBeVisible()
  await page.getByRole('link', { name: '청구 내역' }).click()
  await expect(amounts).toHaveCount(count + 1)
})
