import { beforeAll, expect, it, vi } from 'vitest'
import { staffAccess } from '../../../local-server/tables/centers'
import { payments } from '../../../local-server/tables/payments'
import { payssamConnections, payssamInvoices } from '../../../local-server/tables/payssam'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, field, fill, press, says } from '../../../tests/page'
import { fetchPanels } from '@/components/common/panelOnDemand'
import { apiClient } from '@/core/apiClient'
import PayssamInvoiceDetail from './PayssamInvoiceDetail.vue'

const server = useLocalServer()
const CHANGE = 'POST /payment/payssam/invoices/{id}/'
const READ = 'GET /payment/payssam/invoices/{id}/'
const text = () => document.body.textContent.replace(/\s+/g, ' ')
const invoice = (id: number, center = 'B2') => server.world.rows(payssamInvoices, center).get(id)
const dialog = () => document.querySelector<HTMLElement>('[role=dialog][data-state=open]')

beforeAll(async () => {
  await fetchPanels()
  await import('@/components/payment/invoice/InvoiceSettlementDialog.vue')
})

async function open(id: number, { center = 'B2', account = 'owner' } = {}) {
  await server.signIn(account, center)
  const asked = vi.spyOn(apiClient, 'request')
  const { router, wrapper } = await mountApp(
    PayssamInvoiceDetail,
    {},
    `/center/${center}/payment/invoices/${id}`,
  )
  await settled()
  const calls = (method: string) =>
    asked.mock.calls.map(([call]) => call).filter((call) => call.method === method)
  /** Returns the bodies of all sent actions, with their idempotency keys. */
  const sent = () => calls('post').map(({ data }) => data as { action: string; request_key?: string })
  return {
    router,
    wrapper,
    sent,
    reads: () => calls('get').filter(({ url }) => url?.includes('/invoices/')).length,
  }
}

async function openMenu() {
  await press('청구서 관리')
  await settled()
}
async function choose(entry: string) {
  await openMenu()
  await press(entry)
  await settled()
}
/** Clicks a button of the dialog twice, as in a double click. */
async function confirm(label: string) {
  const confirming = button(label, dialog()!)
  confirming.click()
  confirming.click()
  await settled()
}

it('sends an action under one key until it succeeds, and another one under its own', async () => {
  const { sent } = await open(1)
  server.world.faults.push({ route: CHANGE, lost: true })
  await choose('TALK 재발송')
  expect(dialog()!.textContent).toMatch(/동일한 청구서를 다시 전달합니다\..*로드리게스 · 315,000원/)
  expect(document.activeElement).toBe(button('취소', dialog()!))
  await confirm('TALK 재발송')
  await says('요청 결과를 확인하지 못했습니다. 상태 확인을 눌러 주세요.')
  await choose('상태 확인')
  await says('상태를 확인했습니다. 현재 결제 대기 상태입니다.')
  await choose('TALK 재발송')
  await confirm('TALK 재발송')
  await choose('TALK 재발송')
  await confirm('TALK 재발송')
  server.world.faults.push({ route: CHANGE, status: 400, body: { detail: '잠시 후 파기해 주세요.' } })
  await choose('청구 파기')
  await confirm('청구 파기')
  await says('잠시 후 파기해 주세요.')
  await choose('청구 파기')
  await confirm('청구 파기')
  await says('청구 파기')
  expect(sent().map(({ action }) => action)).toEqual([
    'resend',
    'refresh',
    'resend',
    'resend',
    'destroy',
    'destroy',
  ])
  const [lost, check, repeated, next, refused, last] = sent().map(({ request_key }) => request_key)
  expect([check, repeated, last]).toEqual([undefined, lost, refused])
  expect(new Set([lost, next, refused]).size).toBe(3)
  expect(invoice(1).state).toBe('D')
})

it('shows at once that an invoice was paid that somebody wanted to cancel', async () => {
  await open(1)
  await choose('청구 파기')
  Object.assign(invoice(1), { state: 'F', posting_status: 'posted' })
  await confirm('청구 파기')
  await says('그사이 청구서 상태가 바뀌었습니다.')
  await says('청구서 상태가 갱신되었습니다. 현재 결제 완료 상태입니다.')
  expect(invoice(1).state).toBe('F')
})

it('loads the invoice every 15 seconds, but not while it is hidden, offline or below a question', async () => {
  const { reads, wrapper } = await open(1)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const pass = async (time: number) => {
    await vi.advanceTimersByTimeAsync(time)
    await settled()
    return reads()
  }
  // Coming back to the window loads the newest state at once.
  window.dispatchEvent(new Event('focus'))
  expect([await pass(0), await pass(14_900), await pass(100)]).toEqual([2, 2, 3])
  expect(text()).not.toContain('청구서 상태가 갱신되었습니다.')
  Object.assign(invoice(1), { state: 'F', posting_status: 'posted' })
  expect(await pass(15_000)).toBe(4)
  await says('청구서 상태가 갱신되었습니다. 현재 결제 완료 상태입니다.')

  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  document.dispatchEvent(new Event('visibilitychange'))
  expect(await pass(60_000)).toBe(4)
  hidden.mockReturnValue(false)
  document.dispatchEvent(new Event('visibilitychange'))
  expect([await pass(0), await pass(15_000)]).toEqual([5, 6])

  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  expect(await pass(60_000)).toBe(6)
  online.mockReturnValue(true)
  server.world.faults.push({ route: READ, status: 503 })
  window.dispatchEvent(new Event('online'))
  expect(await pass(0)).toBe(7)
  await says('최신 상태를 불러오지 못했습니다. 자동으로 다시 확인합니다.')
  expect(await pass(15_000)).toBe(8)
  expect(text()).not.toContain('최신 상태를 불러오지 못했습니다.')

  // A response that arrives while a menu is open changes nothing below it.
  Object.assign(invoice(1), { state: 'C' })
  const answer = server.hold(READ)
  await pass(15_000)
  await press('청구서 관리')
  answer.release()
  expect(await pass(60_000)).toBe(9)
  expect(text()).not.toContain('결제 취소 상태입니다.')
  wrapper.unmount()
  expect(await pass(60_000)).toBe(9)
})

it('corrects the records after a cancelled payment, using the current data', async () => {
  const { sent } = await open(10)
  const paid = () =>
    server.world.rows(payments, 'B2').rows.filter((row) => row.payssam_invoice_id === 10).length
  expect([text().includes('수납 조정 확인 필요'), paid()]).toEqual([true, 2])
  await press('취소 수납 조정')
  await says('남아 있는 납부의 현재 값: 10회')
  expect(text()).toContain('취소한 납부 항목을 제거합니다. 잔여 횟수 조정 대상은 없습니다.')
  for (const wrong of ['', '-1', '2.5']) {
    await fill('품새반 최종 잔여 횟수', wrong)
    await confirm('저장')
    await says('수업별 최종 잔여 횟수를 입력해 주세요.')
  }
  await fill('품새반 최종 잔여 횟수', '3')
  await confirm('저장')
  await says('조정 사유를 입력해 주세요.')
  await fill(document.querySelector('textarea')!, '두 번 이용')
  await press('취소', dialog()!)
  await says('저장하지 않은 내용이 사라집니다.')
  await press('계속 작성')
  invoice(10).cancellation_review!.revision = 2
  await confirm('저장')
  await says('다른 곳에서 수납 내역이 변경되었습니다. 다시 확인해 주세요.')
  invoice(10).cancellation_review!.revision = 1
  expect([field('품새반 최종 잔여 횟수').value, sent().length]).toEqual(['3', 1])
  await confirm('저장')
  await says('취소 반영 완료')
  expect(sent().at(-1)).toEqual({
    action: 'resolve_cancel',
    revision: 1,
    note: '두 번 이용',
    remaining_counts: { 3: 3 },
  })
  expect([sent().length, paid(), buttons('취소 수납 조정').length]).toEqual([2, 0, 0])
})

it('shows the current invoice if somebody else has already corrected its records', async () => {
  await open(4)
  Object.assign(invoice(4), { posting_status: 'reversed', cancellation_review: null })
  await press('취소 수납 조정')
  await says('취소 반영 완료')
  expect(dialog()).toBeNull()
})

it('lets an employee without the right only view', async () => {
  const resources = server.world.rows(staffAccess, 'A1').get(2).resources
  const { permissions } = resources.find(({ key }) => key === 'payments')!
  permissions.manage = false
  Object.assign(server.world.rows(payssamConnections, 'A1').get(1), { active: true })
  await open(4, { center: 'A1', account: 'staff' })
  expect(buttons('취소 수납 조정')).toEqual([])
  await openMenu()
  expect(
    buttons(/./, document.querySelector('[role=menu]')!).map((entry) => entry.textContent.trim()),
  ).toEqual(['상태 확인'])
})

it('checks the state of an uncertain invoice with a button of its own', async () => {
  const { router } = await open(7)
  await says('발송 결과가 불확실합니다. 새 청구서를 보내기 전에 상태 확인으로 기존 청구서를 확인해 주세요.')
  expect(buttons('청구서 관리')).toEqual([])
  await press('상태 확인')
  await says('상태를 확인했습니다. 현재 결제 대기 상태입니다.')
  await router.push('/center/B2/payment/invoices/8')
  await says('발송 거절')
  expect(text()).not.toContain('상태를 확인했습니다.')
})

it('loads again what could not be loaded', async () => {
  server.world.faults.push({ route: READ, status: 503 })
  await open(1)
  await says('청구서를 불러오지 못했습니다.')
  await press('다시 시도')
  await says('PS202600000001')
})
