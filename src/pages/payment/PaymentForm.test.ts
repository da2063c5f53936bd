import { flushPromises } from '@vue/test-utils'
import { beforeAll, expect, it, vi } from 'vitest'
import { staffAccess } from '../../../local-server/tables/centers'
import { members } from '../../../local-server/tables/members'
import { payments } from '../../../local-server/tables/payments'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, field, fill, press, says } from '../../../tests/page'
import { daysLater, todayInSeoul, writtenDate } from '@/utils/dates'
import PaymentForm from './PaymentForm.vue'

const server = useLocalServer()
const rows = () => server.world.rows(payments, 'A1').rows
const memberRows = (member: number) => rows().filter((row) => row.member === member)
const text = () => document.body.textContent
const dialog = () => document.querySelector<HTMLElement>('[role=dialog]')
const CREATE = 'POST /payment/records/create/'
const UNCLEAR = '저장 결과를 확인하지 못했습니다. 중복 등록하지 않도록 수납 내역을 먼저 확인해 주세요.'

beforeAll(() => import('@/components/payment/PaymentCompleteAlertModal.vue'))

async function open(address: string, account = 'owner') {
  await server.signIn(account)
  const { router, wrapper } = await mountApp(PaymentForm, {}, `/center/A1/payment/${address}`)
  await says('기본 정보')
  await settled()
  return { router, wrapper }
}
async function save() {
  if (field('금액').value === '0') await fill('금액', '10,000')
  button('저장').click()
  button('저장').click()
  await settled()
}

it('sums up all lessons of a payment', async () => {
  await open('create?member_id=2&lesson_id=3&payment_type=period')
  await fill('금액', '150,000원')
  await press('항목 추가')
  await fill('금액', '30,000원')
  await says('2개 항목180,000원')
})

it('records a payment once, adds new visits to those left, and informs the member', async () => {
  const { remaining_count: left, count_validity_date: until } = memberRows(2).find(
    (row) => row.lesson_id === 3,
  )!
  const before = rows().length
  const { router } = await open('create?member_id=2&lesson_id=3&payment_type=count')
  await says(`기존 잔여 ${left}회(${until}까지) + 이번 등록 0회 = ${left}회`)
  await save()
  await says('등록 횟수를 확인해 주세요.')
  expect(document.activeElement).toBe(field('등록 횟수'))
  await fill('등록 횟수', '10')
  await fill('금액', '150,000원')
  await says(`= ${left! + 10}회`)
  await save()
  expect(rows()).toHaveLength(before + 1)
  expect(rows().at(-1)).toMatchObject({
    member: 2,
    lesson_id: 3,
    amount: 150_000,
    remaining_count: left! + 10,
    next_payment_date: null,
  })

  await says('해당 회원에게 납부 완료 알림을 전송할까요?')
  expect(dialog()!.textContent).toContain('150,000원')
  const notice = server.hold('POST /notification/send-payment-complete/')
  await press('알림 전송')
  expect(button('수납 목록 이동').disabled).toBe(true)
  notice.release()
  await says('알림 전송을 요청했습니다.')
  expect([buttons('알림 전송'), buttons('다시 전송')]).toEqual([[], []])
  await press('수납 목록 이동')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('PaymentList'))
  expect(router.currentRoute.value.query).toEqual({ payment_type: 'count' })
})

it.each([
  ['the answer got lost', { lost: true }, 1],
  ['the server broke', { status: 502 }, 0],
])('sends nothing a second time when %s', async (_case, fault, recorded) => {
  const before = rows().length
  const { router } = await open('create?member_id=2&lesson_id=3&payment_type=period')
  server.world.faults.push({ route: CREATE, ...fault })
  await save()
  await says(UNCLEAR)
  expect([rows().length - before, button('저장').disabled, field('금액').disabled]).toEqual([
    recorded,
    true,
    true,
  ])
  // The stored entry tells the page after a reload that a save was running.
  expect(sessionStorage.getItem('payment-saving:A1')).toBeTruthy()
  await press('수납 내역 확인')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('PaymentList'))
})

it('says after a reload during a save that its result is unknown', async () => {
  sessionStorage.setItem('payment-saving:A1', '1')
  const { wrapper } = await open('create')
  await says(UNCLEAR)
  expect(button('저장').disabled).toBe(false)
  wrapper.unmount()
  expect(sessionStorage.getItem('payment-saving:A1')).toBeNull()
})

it('shows why a payment was refused, and accepts the corrected one', async () => {
  await open('create?member_id=2&lesson_id=3&payment_type=period')
  server.world.faults.push({ route: CREATE, status: 400, body: { detail: '마감된 달입니다.' } })
  await save()
  await says('마감된 달입니다.')
  await save()
  await says('납부가 저장되었습니다.')
})

it('begins where the paid time ends, and asks if a colleague has recorded the same payment meanwhile', async () => {
  const paid = memberRows(1).find((row) => row.payment_type === 'period' && row.lesson_id === 2)!
  const unpaid = daysLater(todayInSeoul(), 20)
  paid.next_payment_date = unpaid
  await open('create?member_id=1&lesson_id=2')
  await says(`${writtenDate(daysLater(unpaid, -1))}까지 납부되어 있습니다.`)
  const before = rows().length
  const payment_record_created_at = new Date().toISOString()
  server.world
    .rows(payments, 'A1')
    .add({ ...paid, amount: 155_000, payment_record_id: 99_999, payment_record_created_at })
  await save()
  await says('같은 수업에 이미 있는 내역입니다.')
  expect(text()).toContain('155,000원 납부')
  await press('취소')
  await settled()
  expect(rows()).toHaveLength(before + 1)
  // The form has loaded the colleague's payment, and says how to record the rest of the month's fee.
  await says('155,000원) 그 기간의 남은 금액은 ‘일회성’으로 등록해 주세요.')
  await press('저장')
  await press('그래도 저장')
  await says('납부가 저장되었습니다.')
  expect(rows().at(-1)).toMatchObject({ member: 1, applied_start_date: unpaid })
})

it('asks if a colleague has recorded the payment just before the form was opened', async () => {
  const paid = memberRows(1).find((row) => row.payment_type === 'period' && row.lesson_id === 2)!
  const { id: _id, ...values } = paid
  const payment_record_created_at = new Date(Date.now() - 60_000).toISOString()
  server.world.rows(payments, 'A1').add({ ...values, payment_record_created_at, payment_record_id: 99_999 })
  await open('create?member_id=1&lesson_id=2')
  await save()
  await says('같은 수업에 이미 있는 내역입니다.')
})

it('asks about a missing amount, which would show an unpaid lesson as paid', async () => {
  await open('create?member_id=2&lesson_id=3&payment_type=period')
  const before = rows().length
  await press('저장')
  await press('취소')
  await settled()
  expect(rows()).toHaveLength(before)
  await press('저장')
  await press('그래도 저장')
  await says('납부가 저장되었습니다.')
  expect(rows().at(-1)).toMatchObject({ member: 2, amount: 0 })
})

it('asks about a day in another year, which can be corrected later', async () => {
  const [row] = memberRows(1)
  const { router } = await open(`${row!.payment_record_id}/edit`)
  const day = `${Number(todayInSeoul().slice(0, 4)) - 1}${todayInSeoul().slice(4, 8)}01`
  await fill(
    document.querySelector<HTMLInputElement>('[aria-label="납부일"][role=group]') ?? field('납부일'),
    day,
  )
  await press('저장')
  await says('석 달보다 더 지난 날입니다.')
  await press('그래도 저장')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('PaymentList'))
  expect(row!.actual_payment_date).toBe(day)
})

it('asks about a day before the last payment, which would leave the lesson unpaid', async () => {
  const last = memberRows(1).find((row) => row.payment_type === 'period' && row.lesson_id === 2)!
  const day = daysLater(last.actual_payment_date!, -3)
  await open('create?member_id=1&lesson_id=2')
  await fill('금액', '150,000')
  await fill(document.querySelector<HTMLInputElement>('[aria-label="납부일"][role=group]')!, day)
  const before = rows().length
  await press('저장')
  await says(`최근 납부일 ${writtenDate(last.actual_payment_date)}보다 앞선 날입니다.`)
  await press('취소')
  await settled()
  expect(rows()).toHaveLength(before)
})

it('records a payment begun before midnight on the day of the save, unless somebody has chosen another', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-01-31T23:50+09:00') })
  const { wrapper } = await open('create?member_id=15&lesson_id=2')
  await fill('금액', '150,000')
  const comeBack = async () => {
    vi.setSystemTime('2026-02-01T00:10+09:00')
    window.dispatchEvent(new Event('focus'))
    await settled()
  }
  await comeBack()
  await save()
  await says('납부가 저장되었습니다.')
  const day = '2026-02-01'
  expect(rows().at(-1)).toMatchObject({ actual_payment_date: day, applied_start_date: day })
  wrapper.unmount()

  vi.setSystemTime('2026-01-31T23:50+09:00')
  await open('create?member_id=20&lesson_id=2')
  await fill('금액', '150,000')
  await fill(document.querySelector<HTMLInputElement>('[aria-label="납부일"][role=group]')!, '2026-01-30')
  await comeBack()
  await save()
  await says('납부가 저장되었습니다.')
  expect(rows().at(-1)).toMatchObject({ actual_payment_date: '2026-01-30', applied_start_date: '2026-01-30' })
})

it('corrects the memo of an old payment and nothing else, also when its lessons are gone', async () => {
  const record = memberRows(2)[0]!.payment_record_id
  const items = rows().filter(({ payment_record_id }) => payment_record_id === record)
  expect(items.map(({ payment_type }) => payment_type)).toEqual(['count', 'count'])
  Object.assign(items[0]!, {
    lesson_id: 903,
    remaining_count: 2,
    final_remaining_count: 8,
    adjust_reason: '휴관',
  })
  const imported = { payment_type: 'period', initial_count: null, remaining_count: null, alert_type: 'none' }
  Object.assign(items[1]!, { ...imported, alert_before_days: null, alert_when_remaining_count: null })
  for (const item of items) Object.assign(item, { actual_payment_date: null, count_validity_date: null })
  const before = structuredClone(items)
  const { router } = await open(`${record}/edit`)
  expect(text()).toContain(items[0]!.lesson_title)
  await fill('메모', '형제 할인')
  await press('저장')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('PaymentList'))
  expect(items).toMatchObject(before.map((item) => ({ ...item, record_memo: '형제 할인' })))
})

it('tells that a member who pays again is still marked as former, but not when an old payment is corrected', async () => {
  Object.assign(server.world.rows(members, 'A1').get(2), { status: '이용종료', end_day: '2026-01-31' })
  await open(`${memberRows(2)[0]!.payment_record_id}/edit`)
  expect(text()).not.toContain('이용종료된 회원입니다.')
  await open('create?member_id=2')
  await says('이용종료된 회원입니다.')
})

it('changes a payment, but not its member', async () => {
  const [row] = memberRows(1)
  row!.record_memo = 'VIP**'
  const { router } = await open(`${row!.payment_record_id}/edit`)
  const items = rows().filter(({ payment_record_id }) => payment_record_id === row!.payment_record_id)
  expect(text()).toContain(`(${items.length}개)`)
  expect(document.querySelector<HTMLInputElement>('[role=combobox][aria-label="회원 선택"]')).toMatchObject({
    disabled: true,
  })
  await fill(document.querySelector<HTMLInputElement>('input[aria-label="금액"]')!, '99000')
  await save()
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('PaymentList'))
  expect([row!.amount, rows().includes(items.at(-1)!)]).toEqual([99_000, true])
})

it('keeps items that a colleague has corrected meanwhile, and reports fields that both have changed', async () => {
  const [row] = memberRows(1)
  const { router, wrapper } = await open(`${row!.payment_record_id}/edit`)
  await fill('납부 방법', '지역화폐')
  row!.amount = 77_000
  await save()
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('PaymentList'))
  expect(row).toMatchObject({ amount: 77_000, payment_method: '지역화폐' })
  wrapper.unmount()

  await open(`${row!.payment_record_id}/edit`)
  await fill(document.querySelector<HTMLInputElement>('input[aria-label="금액"]')!, '99000')
  row!.amount = 88_000
  await save()
  await says('그사이 다른 곳에서 변경된 항목이 있습니다: 초등부.')
  expect(row!.amount).toBe(88_000)
})

it('keeps a colleague’s change of another lesson in the payment, and asks before a memo is overwritten', async () => {
  const [row, other] = memberRows(2)
  const { router, wrapper } = await open(`${row!.payment_record_id}/edit`)
  await fill(document.querySelector<HTMLInputElement>('input[aria-label="금액"]')!, '99000')
  other!.remaining_count = other!.initial_count
  server.world.rows(payments, 'A1').remove(other!.id)
  await press('저장')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('PaymentList'))
  const items = () => rows().filter(({ payment_record_id }) => payment_record_id === row!.payment_record_id)
  expect(items()).toEqual([expect.objectContaining({ id: row!.id, amount: 99_000 })])
  wrapper.unmount()

  await open(`${row!.payment_record_id}/edit`)
  await fill('메모', '형제 할인')
  row!.record_memo = '카드 취소 후 재결제'
  await press('저장')
  await says('그사이 다른 곳에서 변경된 항목이 있습니다: 메모.')
  expect(row!.record_memo).toBe('카드 취소 후 재결제')
})

it('asks an employee who sees only some of the lessons, and keeps an amount that the server does not return', async () => {
  await server.signIn('staff')
  const { resources } = server.world.rows(staffAccess, 'A1').get(2)
  resources.find(({ key }) => key === 'lessons')!.scope = 'assigned'
  const [row] = memberRows(1)
  const record = row!.payment_record_id
  const items = rows().filter(({ payment_record_id }) => payment_record_id === record)
  const before = structuredClone(items)
  const { payment_method, actual_payment_date } = row!
  const payment_details = items.map((item) => ({ ...item, amount: undefined }))
  const body = { member: 1, payment_method, actual_payment_date, payment_details }
  const route = 'GET /payment/records/{id}/'
  server.world.faults = [{ route, status: 200, body, times: Infinity }]
  const { router } = await mountApp(PaymentForm, {}, `/center/A1/payment/${record}/edit`)
  await fill('메모', '형제 할인')
  await press('저장')
  await says('담당하지 않는 수업의 항목은 여기 보이지 않을 수 있고, 저장하면 없어집니다.')
  expect(items).toEqual(before)
  await press('그래도 저장')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('PaymentList'))
  const amounts = (those: typeof items) => those.map(({ amount }) => amount)
  expect([amounts(items), row!.record_memo]).toEqual([amounts(before), '형제 할인'])
})

it('keeps the dates and reminders that the server does not return when an amount is edited', async () => {
  await server.signIn()
  const row = memberRows(1).find(({ payment_type }) => payment_type === 'period')!
  Object.assign(row, { alert_type: 'sms', alert_before_days: 5 })
  const before = structuredClone(row)
  const { id, lesson_id, payment_type, amount } = row
  const { payment_record_id: record, payment_method, actual_payment_date, record_memo: memo } = row
  const payment_details = [{ id, lesson_id, payment_type, amount }]
  const body = { member: 1, payment_method, actual_payment_date, memo, payment_details }
  const route = 'GET /payment/records/{id}/'
  server.world.faults = [{ route, status: 200, body, times: Infinity }]
  await mountApp(PaymentForm, {}, `/center/A1/payment/${record}/edit`)
  await fill('금액', '90000')
  await press('저장')
  await says('수정 완료')
  expect(row).toMatchObject({ ...before, amount: 90_000 })
})

it('starts again for another member in the address, after a question', async () => {
  const nameOf = (id: number) => server.world.rows(members, 'A1').get(id).name
  const { router } = await open('create?member_id=2')
  const picker = () =>
    document.querySelector<HTMLInputElement>('[role=combobox][aria-label="회원 선택"]')!.value
  expect(picker()).toContain(nameOf(2))
  await fill('금액', '5000')
  const move = router.push('/center/A1/payment/create?member_id=4&from=renewal')
  await press(/나가기|이동/)
  await move
  await vi.waitFor(() => expect(picker()).toContain(nameOf(4)))
  expect(field('금액').value).toBe('0')
})

it('marks a lesson that is in two items at once, and keeps the last item', async () => {
  const [row, twin] = memberRows(1).filter(
    (one, _at, [first]) => one.payment_record_id === first!.payment_record_id,
  )
  twin!.lesson_id = row!.lesson_id
  await open(`${row!.payment_record_id}/edit`)
  const marks = () => text()!.split('같은 수업은 중복으로 추가할 수 없습니다.').length - 1
  expect([marks(), text()!.includes('중복')]).toEqual([2, true])
  while (buttons(/번 항목 삭제/).length) await press(/번 항목 삭제/)
  expect([marks(), text()!.includes('(1개)')]).toEqual([0, true])
})

const NOTICE = 'POST /notification/send-payment-complete/'
const refusal = (result: object, detail = '') => ({ status: 400, body: { result, detail } })
const NOT_SENT = '알림 요청 결과를 확인하지 못했습니다. 납부 내역은 저장되어 있습니다.'
it.each([
  [
    refusal({ success: false, reason: 'template' }, '승인된 문구가 없습니다.'),
    '승인된 문구가 없습니다.',
    true,
  ],
  [refusal({ success: false, reason: 'exception' }, '발송 중 오류입니다.'), '발송 중 오류입니다.', false],
  [refusal({ skipped: true }), '알림 설정에 따라 전송하지 않았습니다.', false],
  [{ status: 502 }, NOT_SENT, false],
  [{ lost: true }, NOT_SENT, false],
])(
  'offers to send a notice again only if none can have been sent: %o',
  async (fault, sentence, canRepeat) => {
    await open('create?member_id=2&lesson_id=3&payment_type=period')
    await save()
    server.world.faults.push({ route: NOTICE, ...fault })
    await press('알림 전송')
    await says(sentence)
    expect(buttons(/^(알림|다시) 전송$/).map(({ textContent }) => textContent.trim())).toEqual(
      canRepeat ? ['다시 전송'] : [],
    )
  },
)

it('offers no notice to people who may not send any', async () => {
  const { resources } = server.world.rows(staffAccess, 'A1').get(2)
  resources.find(({ key }) => key === 'notifications')!.permissions = { view: true }
  await open('create?member_id=2&lesson_id=3&payment_type=period', 'staff')
  await save()
  await says('납부가 저장되었습니다.')
  await flushPromises()
  expect([dialog(), buttons('완료 알림')]).toEqual([null, []])
})

it('says which right is missing for the list of members, instead of offering another attempt', async () => {
  await server.signIn('staff')
  server.world.faults = [{ route: 'GET /member/', status: 403, times: Infinity }]
  await mountApp(PaymentForm, {}, '/center/A1/payment/create')
  await says('회원 목록을 볼 권한이 없습니다. 센터 관리자에게 권한을 요청해 주세요.')
  expect(buttons('다시 시도')).toEqual([])
})
