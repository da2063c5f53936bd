import { expect, it, vi } from 'vitest'
import { lessons } from '../../../../local-server/tables/lessons'
import { members } from '../../../../local-server/tables/members'
import { chainOf, latest, payments } from '../../../../local-server/tables/payments'
import { payssamInvoices } from '../../../../local-server/tables/payssam'
import type { Fault } from '../../../../local-server/core/world'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { fill, press, says } from '../../../../tests/page'
import { suggestNextPaymentDate } from '@/api/payments'
import { daysBetween, daysLater, todayInSeoul, writtenDate } from '@/utils/dates'
import PaymentEditor from './PaymentEditor.vue'

const server = useLocalServer()
const PAYMENTS = 'GET /payment/details/by-member/{id}/'
const BILLS = 'GET /payment/payssam/invoices/'
const rows = () => server.world.rows(payments, 'B2').rows
const bills = () => server.world.rows(payssamInvoices, 'B2')
const UNPAID = daysLater(todayInSeoul(), 20)
/** The payer has paid for lesson 2 until `UNPAID`; the newcomer has never paid for it. */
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
  ['failed', () => [{ route: PAYMENTS, status: 502, times: 99 }]],
])('asks once before it saves dates that were not shown yet (earlier payments: %s)', async (how, faults) => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const first = how === 'late' ? server.hold(PAYMENTS) : undefined
  await open([...server.world.faults, ...faults()])
  const before = rows().length
  bill(PAYER, 3, { lines })
  server.world.faults = server.world.faults.filter(({ status }) => status !== 502)
  await save()
  await says(`적용 시작일 ${writtenDate(UNPAID)}`)
  expect(rows()).toHaveLength(before)
  vi.advanceTimersByTime(60_000)
  await press('그래도 저장')
  await says('납부가 저장되었습니다.')
  first?.release()
  await settled()
  expect(rows().at(-1)).toMatchObject({ member: PAYER, applied_start_date: UNPAID })
  await says(`${writtenDate(daysLater(UNPAID, -1))}까지 납부되어 있습니다.`)
})

it('saves the dates of the chosen member, not those of the one chosen before', async () => {
  await open()
  await says(`${writtenDate(daysLater(UNPAID, -1))}까지 납부되어 있습니다.`)
  const slow = server.hold(PAYMENTS)
  const { name, member_id } = server.world.rows(members, 'B2').get(NEWCOMER)
  const picker = document.querySelector<HTMLInputElement>('[role=combobox][aria-label="회원 선택"]')!
  picker.click()
  await fill(picker, name)
  await press(new RegExp(`${name}.*${member_id}`))
  await save()
  await press('그래도 저장')
  await says('납부가 저장되었습니다.')
  slow.release()
  await settled()
  expect(rows().at(-1)).toMatchObject({ member: NEWCOMER, applied_start_date: todayInSeoul() })
})

it('shows how much has been paid for a term, even in two parts', async () => {
  await server.signIn('owner', 'B2')
  const last = rows().find((row) => row.member === PAYER && row.lesson_id === 2)!
  const day = daysLater(last.actual_payment_date!, 4)
  const rest = { ...last, payment_type: 'one_time' as const, amount: 40_000, actual_payment_date: day }
  server.world.rows(payments, 'B2').add(rest)
  await open()
  await says(`, ${writtenDate(day)} 일회성 40,000원)`)
})

it('suggests a start date when the last month is paid late', async () => {
  await server.signIn('owner', 'B2')
  const late = latest(rows(), chainOf).find(
    ({ lesson_id, next_payment_date: next }) => lesson_id === 2 && !!next && next < todayInSeoul(),
  )!
  await open([], late.member)
  await says(`${writtenDate(late.next_payment_date)}부터 밀린 수업료라면 적용 시작일을 그날로`)
})

it('does not treat suggested values as typed input', async () => {
  const slow = server.hold(PAYMENTS)
  const { router } = await open(server.world.faults, PAYER, '')
  slow.release()
  await says(`${writtenDate(daysLater(UNPAID, -1))}까지 납부되어 있습니다.`)
  await router.push('/center/B2/payment')
  expect(router.currentRoute.value.name).toBe('PaymentList')
})

it("shows the paid days of last term's lesson with the same name", async () => {
  const [entry] = server.world.rows(members, 'B2').get(NEWCOMER).lesson_schedules
  server.world.rows(members, 'B2').get(PAYER).lesson_schedules = [{ ...entry!, lesson_id: 2 }]
  const term = server.world.rows(lessons, 'B2')
  const next = term.add({ ...structuredClone(term.get(2)), start_day: daysLater(todayInSeoul(), 3) })
  await open([], PAYER, '', next.id)
  await says(`이름이 같은 다른 초등부가 ${writtenDate(daysLater(UNPAID, -1))}까지 납부되어 있습니다.`)
})

it('shows the paid days of a lesson that the member has left', async () => {
  server.world.rows(members, 'B2').get(PAYER).lesson_schedules[0]!.lesson_id = 3
  await open([], PAYER, '', 3)
  await says(`지금은 다니지 않는 초등부가 ${writtenDate(daysLater(UNPAID, -1))}까지 납부되어 있습니다.`)
})

const dateField = (label: string) =>
  document.querySelector<HTMLInputElement>(`[aria-label="${label}"][role=group]`)!

it('records money after one question when earlier payments cannot be loaded', async () => {
  await open([{ route: PAYMENTS, status: 502, times: Infinity }])
  await save()
  await says('이미 납부한 내역을 확인하지 못했습니다.')
  await press('그래도 저장')
  await says('납부가 저장되었습니다.')
  expect(rows().at(-1)).toMatchObject({ member: PAYER, applied_start_date: today })
})

it.each([
  ['refused', 403],
  ['broken', 502],
])('saves a payment even if the list of bills is %s', async (_case, status) => {
  await open([{ route: BILLS, status, times: Infinity }])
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

it('asks about an open bill, even if ninety others were sent after it', async () => {
  await server.signIn('owner', 'B2')
  bill(PAYER, 3, { lines, product_name: '3월 수업료' })
  for (let others = 0; others < 90; others++) bill(NEWCOMER, 2)
  await open()
  await save()
  await says('3월 수업료: 120,000원 청구서 결제 대기 중')
  await press('그래도 저장')
  await says('납부가 저장되었습니다.')
})

it('asks again when the family has paid the open bill while the question was open', async () => {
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
  await press('그래도 저장')
  await says(`${writtenDate(todayInSeoul())} · 120,000원 납부`)
  expect(rows()).toHaveLength(before)
  await press('그래도 저장')
  await says('납부가 저장되었습니다.')
})

it('reports that a cancelled payment counts until it is settled', async () => {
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
])('assigns a bill to one of two namesakes by %s', async (_case, owner, sentence) => {
  await server.signIn('owner', 'B2')
  bills().rows.length = 1
  const people = server.world.rows(members, 'B2')
  people.get(NEWCOMER).name = people.get(PAYER).name
  bill(owner, 3, { lines, member_name: people.get(PAYER).name })
  await open()
  await save()
  await says(sentence)
})

const today = todayInSeoul()
const period = (start: number, next: number, changes = {}) => {
  const last = rows().find((row) => row.member === PAYER && row.lesson_id === 2)!
  const dates = { applied_start_date: daysLater(today, start), next_payment_date: daysLater(today, next) }
  return server.world.rows(payments, 'B2').add({ ...last, ...dates, ...changes })
}

it('accepts a missing month after the current one, and keeps the next payment date', async () => {
  await server.signIn('owner', 'B2')
  const [last, before] = rows().filter((row) => row.member === PAYER && row.lesson_id === 2)
  const missing = daysLater(today, -40)
  last!.applied_start_date = suggestNextPaymentDate(missing)
  before!.next_payment_date = missing
  await open()
  await says(`${writtenDate(missing)}부터 밀린 수업료라면`)
  await fill(dateField('적용 시작일'), missing)
  await save()
  await says('납부가 저장되었습니다.')
  expect(rows().at(-1)).toMatchObject({ applied_start_date: missing, next_payment_date: UNPAID })
})

it('suggests dates after a payment without a next payment day', async () => {
  await server.signIn('owner', 'B2')
  period(-40, -10, { member: NEWCOMER, next_payment_date: null })
  await open([], NEWCOMER)
  await says(`이번 납부: 적용 시작일 ${writtenDate(today)}`)
})

it('asks for a start date that was cleared', async () => {
  await open()
  await press('날짜 초기화', dateField('적용 시작일').closest('[data-date-picker-mode]')!)
  await save()
  await says('적용 시작일을 입력해 주세요.')
})

it.each([
  ['was paid', -10],
  ['was missed', -40],
])('stays usable without a payment day if the last month %s', async (_case, until) => {
  await server.signIn('owner', 'B2')
  const [, before] = rows().filter((row) => row.member === PAYER && row.lesson_id === 2)
  before!.next_payment_date = daysLater(today, until)
  await open()
  for (const part of dateField('납부일').querySelectorAll('[role=spinbutton]'))
    for (const _digit of '2027') {
      part.dispatchEvent(new KeyboardEvent('keydown', { key: 'Backspace', bubbles: true }))
      await settled()
    }
  dateField('납부일').dispatchEvent(new FocusEvent('focusout', { bubbles: true }))
  await save()
  await says('납부일을 입력해 주세요.')
  await press('일회성')
  expect(dateField('적용 시작일')).toBeNull()
})

it('asks about a term of last year', async () => {
  await open()
  const before = rows().length
  await fill(dateField('적용 시작일'), daysLater(UNPAID, -365))
  await save()
  await says('이미 납부된 기간보다 먼저 끝납니다.')
  await press('취소')
  await settled()
  expect(rows()).toHaveLength(before)
})

it('asks when the lesson has a payment of the same day', async () => {
  await server.signIn('owner', 'B2')
  const payment_record_created_at = `${today}T00:00:01+09:00`
  period(-3, 27, { actual_payment_date: today, payment_record_created_at, amount: 77_000 })
  await open()
  await save()
  await says('같은 수업에 이미 있는 내역입니다.')
  await says('77,000원 납부')
})

it.each([
  [45_000, '납부가 저장되었습니다.'],
  [150_000, '같은 수업에 이미 있는 내역입니다.'],
])('after a single payment of %i on the same day, another of 150,000: %s', async (amount, sentence) => {
  await server.signIn('owner', 'B2')
  period(0, 0, { payment_type: 'one_time', actual_payment_date: today, amount })
  await open()
  await press('일회성')
  await save()
  await says(sentence)
})

it('counts from the due day, or from the day of a later payment', async () => {
  await open()
  const last = rows().find((row) => row.member === PAYER && row.lesson_id === 2)!
  last.next_payment_date = daysLater(today, -3)
  await fill(dateField('납부일'), daysLater(today, -2))
  await save()
  await press('그래도 저장')
  await says('납부가 저장되었습니다.')
  expect(rows().at(-1)).toMatchObject({ member: PAYER, applied_start_date: daysLater(today, -2) })
})

it('drops a start date that was set for another member', async () => {
  await open()
  await fill(dateField('적용 시작일'), daysLater(today, 9))
  const { name, member_id } = server.world.rows(members, 'B2').get(NEWCOMER)
  const picker = document.querySelector<HTMLInputElement>('[role=combobox][aria-label="회원 선택"]')!
  picker.click()
  await fill(picker, name)
  await press(new RegExp(`${name}.*${member_id}`))
  await settled()
  await save()
  await says('납부가 저장되었습니다.')
  expect(rows().at(-1)).toMatchObject({ member: NEWCOMER, applied_start_date: today })
})

/** Opens the payment 99999. */
async function openStored() {
  await mountApp(PaymentEditor, { paymentId: '99999' }, '/center/B2/payment/99999/edit')
  await says('기본 정보')
  await settled()
}

const UNDATED = { applied_start_date: null, next_payment_date: null }
const PASS = { payment_type: 'count', actual_payment_date: daysLater(today, -5), ...UNDATED }
it.each<[string, object | undefined, number | undefined, string[], number | null]>([
  // The stored payment, the typed start, the clicked types and the saved start. Starts are days from today.
  ['keeps the typed start', undefined, 5, ['기간제', '일회성', '기간제'], 5],
  ['suggests the first unpaid day', undefined, undefined, ['횟수제', '기간제'], 20],
  ['keeps the typed start of a stored payment', {}, 5, ['횟수제', '기간제'], 5],
  ['keeps the stored start', {}, undefined, ['횟수제', '기간제'], -9],
  ['requires no start that the record lacks', UNDATED, undefined, ['횟수제', '기간제'], null],
  ['begins on the payment day of a stored pass', PASS, undefined, ['기간제'], -5],
])('%s after clicks on payment types', async (_case, stored, typed, types, start) => {
  await server.signIn('owner', 'B2')
  if (stored) {
    period(-9, 91, { lesson_id: 3, payment_record_id: 99_999, payssam_invoice_id: undefined, ...stored })
    await openStored()
  } else await open()
  if (typed) await fill(dateField('적용 시작일'), daysLater(today, typed))
  for (const type of types) await press(type)
  await settled()
  await save()
  await says(stored ? '수정 완료' : '납부가 저장되었습니다.')
  const applied_start_date = start === null ? null : daysLater(today, start)
  expect(rows().at(-1)).toMatchObject({ payment_type: 'period', applied_start_date })
})

/** Moves the payment 99999 to lesson 2, perhaps with another start date. */
async function moveToLesson2(start?: string) {
  await openStored()
  const [lesson] = document.querySelectorAll<HTMLElement>('li [role=combobox]')
  lesson!.click()
  await settled()
  await press(/^초등부/)
  await settled()
  if (start) await fill(dateField('적용 시작일'), start)
  await save()
}

it.each([
  // Days from today: until when the new lesson is paid, and for which time the payment counts there.
  ['is paid for longer', PAYER, 20, [20, 120]],
  ['was paid for earlier months', PAYER, -10, [-9, 91]],
  ['was never paid', NEWCOMER, -10, [-9, 91]],
])('moves a payment for 100 days to a lesson that %s', async (_case, member, until, [start, next]) => {
  await server.signIn('owner', 'B2')
  period(-9, 91, { lesson_id: 3, member, payment_record_id: 99_999, payssam_invoice_id: undefined })
  const last = rows().find((row) => row.member === PAYER && row.lesson_id === 2)!
  last.applied_start_date = daysLater(today, -12)
  last.next_payment_date = daysLater(today, until)
  await moveToLesson2()
  const first = daysLater(today, start!)
  expect(rows().at(-1)).toMatchObject({
    payment_record_id: 99_999,
    lesson_id: 2,
    applied_start_date: first,
    next_payment_date: daysLater(today, next!),
  })
})

it('moves one month before another that was paid on the same day', async () => {
  await server.signIn('owner', 'B2')
  const ends = suggestNextPaymentDate(today)
  const days = daysBetween(today, ends)!
  period(days, days + 30, { member: NEWCOMER, payment_record_id: 100_000 })
  period(0, days, {
    lesson_id: 3,
    member: NEWCOMER,
    payment_record_id: 99_999,
    payssam_invoice_id: undefined,
  })
  await moveToLesson2()
  expect(rows().at(-1)).toMatchObject({ lesson_id: 2, applied_start_date: today, next_payment_date: ends })
})

it('asks about days that are paid already when a payment is moved, even if its start is typed', async () => {
  await server.signIn('owner', 'B2')
  period(0, 30, { lesson_id: 3, member: PAYER, payment_record_id: 99_999, payssam_invoice_id: undefined })
  rows().find((row) => row.member === PAYER && row.lesson_id === 2)!.next_payment_date = daysLater(today, 60)
  await moveToLesson2(today)
  await says('이미 납부된 기간보다 먼저 끝납니다.')
  expect(rows().at(-1)).toMatchObject({ lesson_id: 3 })
})
