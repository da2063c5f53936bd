import { Bootpay } from '@bootpay/client-js'
import { beforeEach, expect, it, vi } from 'vitest'
import { orders, purchases } from '../../../local-server/tables/billing'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, field, fill, press, says } from '../../../tests/page'
import Billing from './Billing.vue'
import BillingResult from './BillingResult.vue'

const server = useLocalServer()
const PENDING = 'billing:pending-data-transfer:A1'
const COMPLETE = 'POST /billing/data-transfer/complete/'
const bought = () => server.world.rows(purchases, 'A1').rows.length
beforeEach(async () => {
  sessionStorage.clear()
  await server.signIn()
})

it('sells nothing in the Android app, but still refunds purchases there', async () => {
  vi.stubGlobal('Capacitor', { isNativePlatform: () => true, getPlatform: () => 'android' })
  server.world.faults.push({ route: 'GET /billing/config/', status: 500 })
  await mountApp(Billing, {}, '/center/A1/billing')
  await press('결제 내역')
  await press('결제 내역 2페이지')
  await says('6–10건')
  await settled()
  expect(document.body.textContent).not.toMatch(/결제하기|결제 재확인/)
  expect(button('환불').disabled).toBe(false)
  expect(document.querySelector('[role=alert]')).toBeNull()
})

it('does not charge anybody twice when only the completion failed', async () => {
  const before = bought()
  await mountApp(Billing, {}, '/center/A1/billing')
  server.world.faults.push({ route: COMPLETE, status: 500, times: 1 })
  await press('55,000원 결제하기')
  await press('결제 승인 요청')
  await says('결제 결과를 확인하지 못했습니다.')
  expect(JSON.parse(sessionStorage.getItem(PENDING)!)).toMatchObject({ approve: true })
  await settled()

  await press('55,000원 결제하기')
  await says('담당자가 자료 전달 방법을 안내한 뒤 이전 작업을 진행합니다.')
  expect(server.world.rows(orders, 'A1').rows).toHaveLength(1)
  expect(bought()).toBe(before + 1)
  expect(sessionStorage.getItem(PENDING)).toBeNull()
})

it('says why an order could not begin', async () => {
  await mountApp(Billing, {}, '/center/A1/billing')
  const detail = '결제 서비스를 점검하고 있습니다.'
  server.world.faults.push({ route: 'POST /billing/data-transfer/prepare/', status: 503, body: { detail } })
  await press('55,000원 결제하기')
  await says(detail)
})

it('sells nothing a second time when the first completion got no response', async () => {
  await mountApp(Billing, {}, '/center/A1/billing')
  server.world.faults.push({ route: COMPLETE, lost: true, times: 1 })
  await press('55,000원 결제하기')
  await press('결제 승인 요청')
  await says('담당자가 자료 전달 방법을 안내한 뒤 이전 작업을 진행합니다.')
  await settled()
  expect(() => button('55,000원 결제하기')).toThrow()
  expect(document.querySelector('[role=alert]')).toBeNull()
})

it.each([403, 409, 429])(
  'keeps a payment that went through when its completion is answered with %s',
  async (status) => {
    const pending = { payment_id: 'first', receipt_id: 'r', approve: true }
    sessionStorage.setItem(PENDING, JSON.stringify(pending))
    server.world.faults.push({ route: COMPLETE, status, times: 1 })
    await mountApp(Billing, {}, '/center/A1/billing')
    await press('55,000원 결제하기')
    await settled()
    expect(JSON.parse(sessionStorage.getItem(PENDING)!)).toEqual(pending)
  },
)

it('shows the reason that the payment window gives for an error', async () => {
  const message = '유효기간이 지난 카드입니다.'
  vi.spyOn(Bootpay, 'requestPayment').mockRejectedValue({ event: 'error', error_code: 'RC_EXPIRED', message })
  await mountApp(Billing, {}, '/center/A1/billing')
  await press('55,000원 결제하기')
  await says(message)
})

it('begins a new order once the server has refused a payment, and shows no message for a cancelled one', async () => {
  sessionStorage.setItem(PENDING, JSON.stringify({ payment_id: 'gone', receipt_id: 'r', approve: false }))
  await mountApp(Billing, {}, '/center/A1/billing')
  await press('55,000원 결제하기')
  await says('주문을 찾을 수 없습니다.')
  expect(sessionStorage.getItem(PENDING)).toBeNull()
  await settled()
  await press('55,000원 결제하기')
  await press('결제 취소')
  await settled()
  expect(document.querySelector('[role=alert]')).toBeNull()
  expect(button('55,000원 결제하기').disabled).toBe(false)
})

it('refunds once, and refers people to the list when the result is unknown', async () => {
  await mountApp(Billing, {}, '/center/A1/billing')
  await press('결제 내역')
  server.world.faults.push({ route: 'POST /billing/payments/{id}/refund/', lost: true, times: 1 })
  await press('환불')
  await says('환불 가능 금액')
  await fill('환불 사유', '잘못 결제')
  await press('취소')
  await press('계속 작성')
  await press('환불 요청')
  await says('환불 결과를 확인하지 못했습니다. 결제 내역에서 처리 상태를 확인해 주세요.')
  await settled()
  expect(() => field('환불 사유')).toThrow()
})

it('refunds no more than the amount that is left', async () => {
  await mountApp(Billing, {}, '/center/A1/billing')
  await press('결제 내역')
  await press('환불')
  await fill('환불 사유', '잘못 결제')
  for (const purchase of server.world.rows(purchases, 'A1').rows) purchase.refundable_amount = 100
  await press('환불 요청')
  await says('환불할 수 있는 금액을 넘었습니다.')
})

it.each([
  ['is done', []],
  ['may be done', [{ route: 'POST /billing/payments/{id}/refund/', lost: true, times: 1 }]],
])(
  'refunds nothing again until the purchases have loaded again: the first refund %s',
  async (_case, faults) => {
    await mountApp(Billing, {}, '/center/A1/billing')
    await press('결제 내역')
    const refunded = () =>
      server.world.rows(purchases, 'A1').rows.reduce((sum, { refunded_amount }) => sum + refunded_amount, 0)
    const before = refunded()
    await press('환불')
    document.querySelector<HTMLElement>('[role=radio][value=partial]')!.click()
    await fill('환불 금액', '1000')
    await fill('환불 사유', '일부만 이용')
    server.world.faults.push(...faults, { route: 'GET /billing/current/', status: 503, times: 1 })
    await press('환불 요청')
    const history = await vi.waitFor(() => {
      const found = document.querySelector('[role=dialog]')!
      expect(found.querySelector('[role=alert]')!.textContent).toContain('요금 정보를 불러오지 못했습니다.')
      return found
    })
    expect(refunded()).toBe(before + 1000)
    expect(buttons('환불', history).map(({ disabled }) => disabled)).not.toContain(false)
    await press('다시 시도', history)
    await vi.waitFor(() => expect(button('환불', history).disabled).toBe(false))
    expect(history.textContent).toContain('일부만 이용')
  },
)

it('loads a page of purchases again that has failed', async () => {
  await mountApp(Billing, {}, '/center/A1/billing')
  await press('결제 내역')
  await says('총 23건 · 1–5건')
  server.world.faults.push({ route: 'GET /billing/current/', status: 500, times: 1 })
  await press('결제 내역 5페이지')
  await says('결제 내역을 불러오지 못했습니다.')
  await says('총 23건 · 1–5건')
  await press('다시 시도')
  await says('총 23건 · 21–23건')
})

it('shows a payment with an unknown result as neither failed nor paid', async () => {
  server.world.faults.push({ route: 'POST /billing/credits/complete/', lost: true, times: 1 })
  await mountApp(BillingResult, {}, '/center/A1/billing/result?payment_mode=credit&order_id=a&receipt_id=b')
  await says('결제 결과를 확인하지 못했습니다')
  expect(document.body.textContent).not.toContain('결제를 완료하지 못했습니다')
  await press('결제 결과 다시 확인')
  await says('크레딧을 충전했습니다')
})

it.each([
  ['payment_mode=data_transfer&event=cancel&order_id=a&receipt_id=b', '결제를 취소했습니다.'],
  ['payment_mode=data_transfer&order_id=other', '결제 결과 정보가 부족합니다.'],
  ['order_id=a&receipt_id=b', '결제 결과 정보가 부족합니다.'],
  ['payment_mode=credit&order_id=a&receiptId=b', '크레딧을 충전했습니다'],
])('shows the result of a payment: %s', async (query, text) => {
  const pending = { payment_id: 'first', receipt_id: 'r', approve: true }
  sessionStorage.setItem(PENDING, JSON.stringify(pending))
  await mountApp(BillingResult, {}, `/center/A1/billing/result?${query}`)
  await says(text)
  expect(JSON.parse(sessionStorage.getItem(PENDING)!)).toEqual(pending)
})
