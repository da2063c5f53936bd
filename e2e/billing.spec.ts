import type { Page } from '@playwright/test'
import { expect, test } from './server'
import { openAs } from './signIn'

/** Returns a page of the payment service that sends a message to the window that opened it. */
const says = (to: string, message: object) =>
  `<script>${to}.postMessage(JSON.stringify(${JSON.stringify({ bootpay_event: true, ...message })}), '*')</script>`

/** Simulates the payment service for a card whose company needs a window of its own. */
async function answerForService(page: Page) {
  const answer = (url: string, body: string) =>
    page.context().route(url, (route) => route.fulfill({ contentType: 'text/html', body }))
  const card = { url: 'https://card.example/pay', receipt_id: 'r1', name: '회원 데이터 이전', price: 55000 }
  await answer('https://api.bootpay.co.kr/v2/request/payment*', says('parent', { event: 'popup', ...card }))
  await answer('https://card.example/**', says('opener', { event: 'confirm', receipt_id: 'r1' }))
}

test('pays with a card whose company opens a window of its own', async ({ page }) => {
  await answerForService(page)
  await openAs(page, 'owner', '/center/A1/billing')
  await page.getByRole('button', { name: '55,000원 결제하기' }).click()
  await page.getByRole('button', { name: '결제계속하기' }).click()
  await expect(page.getByText('담당자가 자료 전달 방법을 안내한 뒤')).toBeVisible()
})
