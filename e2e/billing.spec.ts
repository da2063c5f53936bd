import type { Page } from '@playwright/test'
import { expect, test } from './server'
import { openAs } from './signIn'

/** What the payment service's own pages say to the one that opened them. */
const says = (to: string, message: object) =>
  `<script>${to}.postMessage(JSON.stringify(${JSON.stringify({ bootpay_event: true, ...message })}), '*')</script>`

/** A card whose company wants a window of its own. */
async function answerForService(page: Page) {
  const answer = (url: string, body: string) =>
    page.context().route(url, (route) => route.fulfill({ contentType: 'text/html', body }))
  const card = { url: 'https://card.example/pay', receipt_id: 'r1', name: '회원 데이터 이전', price: 55000 }
  await answer('https://api.bootpay.co.kr/v2/request/payment*', says('parent', { event: 'popup', ...card }))
  await answer('https://card.example/**', says('opener', { event: 'confirm', receipt_id: 'r1' }))
}

test('a card that is paid with in a window of its own', async ({ page }) => {
  await answerForService(page)
  await openAs(page, 'owner', '/center/A1/billing')
  await page.getByRole('button', { name: '55,000원 결제하기' }).click()
  await page.getByRole('button', { name: '결제계속하기' }).click()
  await expect(page.getByText('담당자가 자료 전달 방법을 안내한 뒤')).toBeVisible()
})
