import { expect, it, vi } from 'vitest'
import { members } from '../../../../local-server/tables/members'
import { payments } from '../../../../local-server/tables/payments'
import { payssamConnections, payssamInvoices } from '../../../../local-server/tables/payssam'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, buttons, field, fill, press, says } from '../../../../tests/page'
import { apiClient } from '@/core/apiClient'
import PayssamInvoiceEditor from './PayssamInvoiceEditor.vue'
import { daysLater, todayInSeoul, writtenDate } from '@/utils/dates'
import { withParticle } from '@/utils/particles'

const server = useLocalServer()
const CREATE = 'POST /payment/payssam/invoices/'
const KEY = 'payssam-pending:B2'
const UNCLEAR = '접수 결과를 확인하지 못했습니다. 같은 요청으로 다시 확인해 주세요.'
const FROZEN = '접수 결과를 확인 중인 청구서입니다.'
const text = () => document.body.textContent.replace(/\s+/g, ' ')
const dialog = () => document.querySelector<HTMLElement>('[role=dialog][data-state=open]')
const bills = () => server.world.rows(payssamInvoices, 'B2').rows
const telOf = (member: number) => server.world.rows(members, 'B2').get(member).tel

async function open(query = '?member_id=2&lesson_id=3&payment_type=count') {
  await server.signIn('owner', 'B2')
  const asked = vi.spyOn(apiClient, 'request')
  const { router, wrapper } = await mountApp(
    PayssamInvoiceEditor,
    { center: 'B2' },
    `/center/B2/payment/invoices/create${query}`,
  )
  await settled()
  const sent = () =>
    asked.mock.calls
      .map(([call]) => call)
      .filter(({ method }) => method === 'post')
      .map(({ data }) => structuredClone(data) as Record<string, unknown>)
  return { router, wrapper, sent }
}
async function fillIn() {
  await fill('금액', '150,000원')
  await fill('등록 횟수', '10')
}
/** Clicks twice, as many people do. */
async function pressTwice(label: string, within?: HTMLElement) {
  const found = button(label, within)
  found.click()
  found.click()
  await settled()
}
async function send() {
  await pressTwice('청구서 보내기')
  await pressTwice('TALK 발송', dialog()!)
}

it('sends one bill after a question, and opens it', async () => {
  const { router, sent } = await open()
  const before = bills().length
  expect(text()).toContain('테스트용 회원을 선택해 주세요.')
  expect(text()).not.toMatch(/납부일 |납부 방법|알림 방식|기존 잔여/)
  await fillIn()
  await pressTwice('청구서 보내기')
  expect(dialog()!.textContent.replace(/\s+/g, ' ')).toContain(
    `${withParticle(telOf(2)!, '으로')} 150,000원 청구서를 보냅니다. 결제선생 쌤포인트가 차감됩니다.`,
  )
  expect(document.activeElement).toBe(button('취소', dialog()!))
  await pressTwice('TALK 발송', dialog()!)
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('PayssamInvoiceDetail'))
  expect([bills().length, router.currentRoute.value.params.invoiceId]).toEqual([
    before + 1,
    String(bills().at(-1)!.id),
  ])
  expect(sent()).toHaveLength(1)
  expect(sent()[0]).toMatchObject({
    member: '2',
    payment_method: null,
    phone: telOf(2),
    product_name: '수업료',
    lesson_items: [{ lesson_id: 3, initial_count: 10, alert_type: 'none', alert_before_days: null }],
  })
  expect(sessionStorage.getItem(KEY)).toBeNull()
})

it.each([
  ['the answer got lost', { lost: true }, UNCLEAR],
  ['the server broke', { status: 502 }, UNCLEAR],
  [
    'it was refused without a 400',
    { status: 429, body: { detail: '잠시 후 확인해 주세요.' } },
    '잠시 후 확인해 주세요.',
  ],
])('can only send the same bill again when %s', async (_case, fault, message) => {
  const { router, sent } = await open()
  const before = bills().length
  await fillIn()
  server.world.faults.push({ route: CREATE, ...fault })
  await send()
  await says(message)
  await says(FROZEN)
  expect(
    [field('금액'), field('청구 사유'), field('청구서 수신번호')].every(({ disabled }) => disabled),
  ).toBe(true)
  expect(sessionStorage.getItem(KEY)).toBe(sent()[0]!.request_key)
  await pressTwice('접수 결과 확인')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('PayssamInvoiceDetail'))
  expect(sent()).toEqual([sent()[0], sent()[0]])
  expect(bills()).toHaveLength(before + 1)
})

it('lets the user correct a refused bill, and keeps its key', async () => {
  const { sent } = await open()
  await fillIn()
  server.world.faults.push({ route: CREATE, status: 400, body: { detail: '수신번호를 확인해 주세요.' } })
  await send()
  await says('수신번호를 확인해 주세요.')
  expect(text()).not.toContain(FROZEN)
  await fill('청구서 수신번호', '01112345678')
  await send()
  expect(sent().map(({ phone }) => phone)).toEqual([telOf(2), '011-1234-5678'])
  expect(sent()[1]!.request_key).toBe(sent()[0]!.request_key)
})

it('finds a bill whose response was lost with the page, or else reuses its key for the next one', async () => {
  const first = await open()
  await fillIn()
  server.world.faults.push({ route: CREATE, lost: true })
  await send()
  first.wrapper.unmount()
  const { router } = await open()
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('PayssamInvoiceDetail'))
  expect(router.currentRoute.value.params.invoiceId).toBe(String(bills().at(-1)!.id))
  expect([sessionStorage.getItem(KEY), buttons('청구서 보내기')]).toEqual([null, []])

  sessionStorage.setItem(KEY, 'never-arrived')
  const { sent } = await open()
  await fillIn()
  await pressTwice('청구서 보내기')
  // The first bill hasn't been paid yet.
  await says('청구서 결제 대기 중 이 청구서로도 계속 결제할 수 있습니다.')
  await press('그래도 보내기')
  await press('TALK 발송')
  expect(sent().at(-1)!.request_key).toBe('never-arrived')
})

it.each([
  ['the same bill', 2, '150,000원', [2]],
  ['a corrected one', 2, '140,000원', [2]],
  ['another member’s bill', 1, '150,000원', [1, 2]],
])('bills a fee once if the page is left too early and %s follows', async (_, member, amount, billed) => {
  const before = bills().length
  const creating = server.hold(CREATE)
  const first = await open()
  await fillIn()
  await send()
  first.wrapper.unmount()
  const second = await open(`?member_id=${member}&lesson_id=3&payment_type=count`)
  await fillIn()
  await fill('금액', amount)
  await send()
  await vi.waitFor(() => expect(second.router.currentRoute.value.name).toBe('PayssamInvoiceDetail'))
  second.wrapper.unmount()
  creating.release()
  await settled()
  const created = bills().slice(before)
  expect(created.map(({ member }) => member)).toEqual(billed)

  if (billed.length < 2) return
  const { router } = await open()
  await vi.waitFor(() => expect(router.currentRoute.value.params.invoiceId).toBe(String(created[1]!.id)))
  expect(Object.keys(sessionStorage).filter((name) => name.startsWith(KEY))).toEqual([])
})

it.each([
  ['010-1234-5678', '수업료', true],
  ['011-123-4567', '수업료', true],
  ['02-123-4567', '수업료', false],
  ['010-123-456', '수업료', false],
  ['010-1234-5678', '  ', false],
])('a bill to %s for "%s" can be sent: %s', async (phone, reason, isRight) => {
  await open()
  await fillIn()
  await fill('청구서 수신번호', phone)
  await fill('청구 사유', reason)
  await pressTwice('청구서 보내기')
  expect([!!dialog(), text().includes('수신번호와 청구 사유를 확인해 주세요.')]).toEqual([isRight, !isRight])
})

it('links to the settings while the centre is not connected', async () => {
  server.world.rows(payssamConnections, 'B2').get(1).active = false
  await open()
  await says('환경설정에서 결제선생 연동을 완료해 주세요.')
  expect(buttons('청구서 보내기')).toEqual([])
  server.world.rows(payssamConnections, 'B2').get(1).active = true
  await press('다시 불러오기')
  await says('청구서 수신번호')
})

it('links to the bill when its page could not be opened', async () => {
  const { router } = await open()
  await fillIn()
  const stopGuard = router.beforeEach(() => false)
  await send()
  await says('청구서가 접수되었습니다. 청구 내역 확인을 눌러 이동해 주세요.')
  stopGuard()
  await pressTwice('청구 내역 확인')
  expect(router.currentRoute.value.name).toBe('PayssamInvoiceDetail')
})

it('reports that the centre can no longer send bills', async () => {
  await open()
  await fillIn()
  server.world.rows(payssamConnections, 'B2').get(1).active = false
  await send()
  await says('결제선생 연동을 확인해 주세요.')
})

it('sends the dates that were shown, and locks the member while earlier payments are loading', async () => {
  const unpaid = daysLater(todayInSeoul(), 20)
  const last = server.world.rows(payments, 'B2').rows.find((row) => row.member === 1 && row.lesson_id === 2)!
  last.next_payment_date = unpaid
  const slow = server.hold('GET /payment/details/by-member/{id}/')
  const again = server.hold('GET /payment/details/by-member/{id}/')
  const { sent } = await open('?member_id=1&lesson_id=2')
  await fill('금액', '150,000원')
  await pressTwice('청구서 보내기')
  expect(document.querySelector<HTMLInputElement>('[role=combobox][aria-label="회원 선택"]')!.disabled).toBe(
    true,
  )
  again.release()
  await says(`적용 시작일 ${writtenDate(unpaid)}`)
  await press('그래도 보내기')
  slow.release()
  await settled()
  await pressTwice('TALK 발송', dialog()!)
  expect(sent()).toMatchObject([{ member: '1', lesson_items: [{ applied_start_date: unpaid }] }])
})

it('checks again if the question was open for long, because the fee may have been paid', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const { sent } = await open()
  await fillIn()
  await pressTwice('청구서 보내기')
  const rows = server.world.rows(payments, 'B2')
  const { id: _id, ...last } = rows.rows.find(({ member, lesson_id }) => member === 2 && lesson_id === 3)!
  rows.add({ ...last, amount: 70_000, actual_payment_date: todayInSeoul() })
  vi.advanceTimersByTime(60_000)
  await pressTwice('TALK 발송', dialog()!)
  await says(`${writtenDate(todayInSeoul())} · 70,000원 납부`)
  expect(sent()).toEqual([])
  await press('그래도 보내기')
  await settled()
  expect(sent()).toHaveLength(1)
})
