import { beforeAll, expect, it, vi } from 'vitest'
import { PAYMENT_LIST, type PaymentListRow } from '@/api/payments'
import { request } from '@/api/request'
import { fetchPanels } from '@/components/common/panelOnDemand'
import { daysLater, todayInSeoul } from '@/utils/dates'
import { members } from '../../../local-server/tables/members'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, press, says } from '../../../tests/page'
import PaymentList from './PaymentList.vue'

const server = useLocalServer()
beforeAll(fetchPanels)

it('asks a member to pay, and reports an unknown result', async () => {
  await server.signIn()
  await mountApp(PaymentList, {}, '/center/A1/payment')
  await says('강도윤')
  const ask = () => press('납부 요청 알림', document.querySelector<HTMLElement>('tbody tr')!)
  await ask()
  await says('에게 납부 요청 알림을 전송할까요?')
  server.world.faults.push({ route: 'POST /notification/send-warning/', lost: true })
  await press('전송')
  await says('다시 보내기 전에 발송 내역을 확인해 주세요.')
  await settled()
  await ask()
  await says('이미 발송되었다면 받는 사람에게 같은 문자가 두 번 갑니다.')
  // This request gets a response, so the next question no longer warns of a second message.
  await press('다시 발송')
  await says('납부 요청 알림 전송 완료')
  await settled()
  await ask()
  await says('에게 납부 요청 알림을 전송할까요?')
})

it('remembers the type of payment in the browser, and uses one that the address names', async () => {
  await server.signIn()
  const { router } = await mountApp(PaymentList, {}, '/center/A1/payment?payment_type=count&page=2')
  await says('잔여 횟수')
  expect(localStorage.getItem('paymentListTab-A1')).toBe('count')
  await press('일회성')
  await settled()
  expect(router.currentRoute.value.query).toEqual({ payment_type: 'one_time', page: '2' })
  expect(localStorage.getItem('paymentListTab-A1')).toBe('one_time')
})

it('strikes out refunded payments, and allows no correction of a payment by invoice', async () => {
  await server.signIn()
  await mountApp(PaymentList, {}, '/center/A1/payment')
  await says('취소 내역')
  const row = button('취소 내역').closest('tr')!
  expect(buttons('수정 불가', row)[0]!.disabled).toBe(true)
  expect(buttons('삭제', row)).toEqual([])
  expect(row.querySelector('s')!.textContent).toMatch(/^[\d,]+원$/)
})

it('writes without a question to members who come until the end of the month', async () => {
  await server.signIn()
  const { results } = await request.get<{ results: PaymentListRow[] }>('A1', PAYMENT_LIST, {
    params: { paged: 1, page: 1, payment_type: 'period' },
  })
  const { member_pk } = results[0]!
  const leaving = { status: '이용종료', end_day: daysLater(todayInSeoul(), 5) } as const
  Object.assign(server.world.rows(members, 'A1').get(member_pk), leaving)
  for (const row of results) if (row.member_pk === member_pk) row.member_status = leaving.status
  const body = { count: results.length, results }
  server.world.faults = [{ route: 'GET /payment/records/', status: 200, body, times: Infinity }]
  const { router } = await mountApp(PaymentList, {}, '/center/A1/payment')
  await says(results[0]!.member_name!)
  document.querySelector<HTMLInputElement>('[aria-label="현재 페이지 전체 선택"]')!.click()
  await press('일괄 처리')
  await press('문자 보내기')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('NotificationSend'))
})

it.each([
  ['is unknown', { member_pk: null }],
  ['cannot be loaded', {}],
])('asks before writing to a former member whose record %s', async (_, row) => {
  await server.signIn()
  const { results } = await request.get<{ results: PaymentListRow[] }>('A1', PAYMENT_LIST, {
    params: { paged: 1, page: 1, payment_type: 'period' },
  })
  const { member_pk } = results[0]!
  for (const one of results)
    if (one.member_pk === member_pk) Object.assign(one, { member_status: '이용종료' }, row)
  const body = { count: results.length, results }
  server.world.faults = [
    { route: 'GET /payment/records/', status: 200, body, times: Infinity },
    { route: 'GET /member/{id}/', status: 500, times: Infinity },
  ]
  await mountApp(PaymentList, {}, '/center/A1/payment')
  await says(results[0]!.member_name!)
  document.querySelector<HTMLInputElement>('[aria-label="현재 페이지 전체 선택"]')!.click()
  await press('일괄 처리')
  await press('문자 보내기')
  await says('이용종료 1명: ')
})
