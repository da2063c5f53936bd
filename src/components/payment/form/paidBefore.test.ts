import { expect, it, vi } from 'vitest'
import { lessons } from '../../../../local-server/tables/lessons'
import { members } from '../../../../local-server/tables/members'
import { chainOf, latest, payments } from '../../../../local-server/tables/payments'
import { payssamInvoices } from '../../../../local-server/tables/payssam'
import type { Fault } from '../../../../local-server/core/world'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, buttons, fill, press, says } from '../../../../tests/page'
import { daysLater, todayInSeoul, writtenDate } from '@/utils/dates'
import PaymentEditor from './PaymentEditor.vue'

const server = useLocalServer()
const PAYMENTS = 'GET /payment/details/by-member/{id}/'
const CONNECTION = 'GET /payment/payssam/connection/'
const BILLS = 'GET /payment/payssam/invoices/'
const NOT_CHECKED = '최근 납부 내역을 확인하지 못해 저장하지 않았습니다.'
const rows = () => server.world.rows(payments, 'B2').rows
const bills = () => server.world.rows(payssamInvoices, 'B2')
const UNPAID = daysLater(todayInSeoul(), 20)
/** Paid until then for lesson 2; the other one has never paid for it. */
const [PAYER, NEWCOMER] = [1, 10]

async function open(faults: Fault[] = [], member = PAYER, amount = '150,000', lesson = 2) {
  await server.signIn('owner', 'B2')
  const last = rows().find((row) => row.member === PAYER && row.lesson_id === 2)!
  last.next_payment_date = UNPAID
  server.world.faults = faults
  const opened = await mountApp(
    PaymentEditor,
    {},
    `/center/B2/payment/create?member_id=${member}&lesson_id=${lesson}`,
  )
  await says('기본 정보')
  await settled()
  if (amount) await fill('금액', amount)
  return opened
}
async function save() {
  await press('저장')
  await settled()
}

it.each<[string, () => Fault[]]>([
  ['late', () => []],
  ['failed once', () => [{ route: PAYMENTS, status: 502 }]],
])('shows the term before it stores it when the reading of what was paid is %s', async (how, faults) => {
  const first = how === 'late' ? server.hold(PAYMENTS) : undefined
  await open([...server.world.faults, ...faults()])
  const before = rows().length
  await save()
  await says(`적용 시작일 ${writtenDate(UNPAID)}`)
  expect(rows()).toHaveLength(before)
  await press('이 기간으로 등록')
  await says('납부가 저장되었습니다.')
  first?.release()
  await settled()
  expect(rows().at(-1)).toMatchObject({ member: PAYER, applied_start_date: UNPAID })
  await says(`${writtenDate(daysLater(UNPAID, -1))}까지 납부되어 있습니다.`)
})

it('stores for a child its own term, not that of the one who was chosen before', async () => {
  await open()
  await says(`${writtenDate(daysLater(UNPAID, -1))}까지 납부되어 있습니다.`)
  const slow = server.hold(PAYMENTS)
  const { name, member_id } = server.world.rows(members, 'B2').get(NEWCOMER)
  const picker = document.querySelector<HTMLInputElement>('[role=combobox][aria-label="회원 선택"]')!
  picker.click()
  await fill(picker, name)
  await press(new RegExp(`${name}.*${member_id}`))
  await save()
  await press('이 기간으로 등록')
  await says('납부가 저장되었습니다.')
  slow.release()
  await settled()
  expect(rows().at(-1)).toMatchObject({ member: NEWCOMER, applied_start_date: todayInSeoul() })
})

it('tells how much has come in for a term, also in two parts', async () => {
  await server.signIn('owner', 'B2')
  const last = rows().find((row) => row.member === PAYER && row.lesson_id === 2)!
  const day = daysLater(last.actual_payment_date!, 4)
  const rest = { ...last, payment_type: 'one_time' as const, amount: 40_000, actual_payment_date: day }
  server.world.rows(payments, 'B2').add(rest)
  await open()
  await says(`, ${writtenDate(day)} 일회성 40,000원)`)
})

it('says where to begin when the last month is paid late', async () => {
  await server.signIn('owner', 'B2')
  const late = latest(rows(), chainOf).find(
    ({ lesson_id, next_payment_date: next }) => lesson_id === 2 && !!next && next < todayInSeoul(),
  )!
  await open([], late.member)
  await says(`${writtenDate(late.next_payment_date)}부터 밀린 수업료라면 적용 시작일을 그날로`)
})

it('takes nothing that it has filled in itself for typed words', async () => {
  const slow = server.hold(PAYMENTS)
  const { router } = await open(server.world.faults, PAYER, '')
  slow.release()
  await says(`${writtenDate(daysLater(UNPAID, -1))}까지 납부되어 있습니다.`)
  await router.push('/center/B2/payment')
  expect(router.currentRoute.value.name).toBe('PaymentList')
})

it('tells of the days that are paid for the last term of a lesson that goes on under its name', async () => {
  const [entry] = server.world.rows(members, 'B2').get(NEWCOMER).lesson_schedules
  server.world.rows(members, 'B2').get(PAYER).lesson_schedules = [{ ...entry!, lesson_id: 2 }]
  const term = server.world.rows(lessons, 'B2')
  const next = term.add({ ...structuredClone(term.get(2)), start_day: daysLater(todayInSeoul(), 3) })
  await open([], PAYER, '', next.id)
  await says(`이름이 같은 다른 초등부가 ${writtenDate(daysLater(UNPAID, -1))}까지 납부되어 있습니다.`)
})

it('tells of the days that are paid for a lesson that the child has left', async () => {
  server.world.rows(members, 'B2').get(PAYER).lesson_schedules = []
  await open()
  await says(`지금은 다니지 않는 초등부가 ${writtenDate(daysLater(UNPAID, -1))}까지 납부되어 있습니다.`)
})

it.each([PAYMENTS, CONNECTION, BILLS])('saves nothing while %s cannot be read', async (route) => {
  await open([{ route, status: 502, times: Infinity }])
  const before = rows().length
  await save()
  await says(NOT_CHECKED)
  expect([rows().length - before, button('저장').disabled]).toEqual([0, false])
  server.world.faults = []
  await save()
  if (buttons('이 기간으로 등록').length) await press('이 기간으로 등록')
  await says('납부가 저장되었습니다.')
})

it.each([CONNECTION, BILLS])('takes money from those who may not read %s', async (route) => {
  await open([{ route, status: 403, times: Infinity }])
  await save()
  await says('납부가 저장되었습니다.')
})

function bill(member: number, days: number, changes = {}) {
  const { name, tel } = server.world.rows(members, 'B2').get(member)
  const { id: _id, ...usual } = bills().get(1)
  const created_at = `${daysLater(todayInSeoul(), -days)}T03:00:00Z`
  bills().add({
    ...usual,
    member,
    member_name: name,
    phone: tel!,
    state: 'W',
    created_at,
    amount: 120_000,
    ...changes,
  })
}
const lesson_id = 2
const lines = [{ lesson_id, lesson_title: '초등부', amount: 120_000, payment_type: 'period' as const }]

it.each([
  ['has failed', CONNECTION, 502],
  ['has failed', BILLS, 502],
  ['is late', CONNECTION, 0],
  ['is late', BILLS, 0],
])(
  'asks about an open bill among hundreds, also when the first reading %s: %s',
  async (_case, route, status) => {
    await server.signIn('owner', 'B2')
    bills().rows.length = 1
    bill(PAYER, 40, { lines, product_name: '3월 수업료' })
    for (let at = 0; at < 120; at++) bill(30, at % 30, { lines })
    if (!status) server.hold(route)
    await open(status ? [{ route, status }] : server.world.faults)
    await save()
    await says('3월 수업료: 120,000원 청구서 결제 대기 중')
    await press('그래도 등록')
    await says('납부가 저장되었습니다.')
  },
)

it('asks again when the family has paid its open bill under the question', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  await server.signIn('owner', 'B2')
  bill(PAYER, 3, { lines })
  await open()
  await save()
  await says('120,000원 청구서 결제 대기 중')
  bills().rows.at(-1)!.state = 'F'
  const last = rows().find((row) => row.member === PAYER && row.lesson_id === 2)!
  const { id: _id, ...paid } = { ...last, amount: 120_000, actual_payment_date: todayInSeoul() }
  server.world.rows(payments, 'B2').add({ ...paid, payment_record_created_at: new Date().toISOString() })
  const before = rows().length
  vi.advanceTimersByTime(60_000)
  await press('그래도 등록')
  await says(`${writtenDate(todayInSeoul())} · 120,000원 납부`)
  expect(rows()).toHaveLength(before)
  await press('그래도 등록')
  await says('납부가 저장되었습니다.')
})

it('says that a cancelled payment still counts as long as nobody has settled it', async () => {
  await server.signIn('owner', 'B2')
  bill(PAYER, 3, { lines, state: 'C', posting_status: 'review' })
  bill(PAYER, 4, { lines, state: 'C', posting_status: 'reversed', amount: 90_000 })
  await open()
  await save()
  await says('120,000원 청구서 결제 취소')
  await says('‘취소 수납 조정’을 먼저 해 주세요.')
  expect(document.body.textContent).not.toMatch(/90,000원 청구서|계속 결제할 수/)
})

it.each([
  ['its own phone', PAYER, '쓰지 않을 청구서는 청구 내역에서 파기해 주세요.'],
  ['the phone of the other one', NEWCOMER, '납부가 저장되었습니다.'],
  ['a phone of neither', 9, '누구의 청구서인지'],
])('takes a bill of two who share a name for that child’s by %s', async (_case, owner, sentence) => {
  await server.signIn('owner', 'B2')
  bills().rows.length = 1
  const people = server.world.rows(members, 'B2')
  people.get(NEWCOMER).name = people.get(PAYER).name
  bill(owner, 3, { lines, member_name: people.get(PAYER).name })
  await open()
  await save()
  await says(sentence)
})
