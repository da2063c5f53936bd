import { beforeEach, expect, it } from 'vitest'
import { createLocalServer } from './index'
import { inbox } from './tables/inbox'
import { members } from './tables/members'
import { messageHistory, messagePoints } from './tables/messages'
import { payments } from './tables/payments'
import { client, refused } from './testClient'

const server = createLocalServer()
const { http, signIn } = client(server)
const A1 = { headers: { 'X-Center-Code': 'A1' } }
const B2 = { headers: { 'X-Center-Code': 'B2' } }
const read = async (path: string, params = {}, center = A1) =>
  (await http.get(path, { ...center, params })).data
beforeEach(async () => {
  server.world.reset()
  server.world.now = new Date('2026-03-02T00:00:00Z')
  await signIn('owner')
})

const pass = { lesson_id: 3, payment_type: 'count', amount: 100_000, initial_count: 10, alert_type: 'none' }
const payment = {
  member: '2',
  payment_method: 'card',
  actual_payment_date: '2026-03-02',
  memo: '',
  lesson_items: [pass],
}

it('shows a payment the same everywhere until it is deleted', async () => {
  const rest = { member_id: '2', lesson_id: 3 }
  const before = await read('/payment/latest-count-remaining/', rest)
  const totals = await read('/payment/dashboard/')
  const { id } = (await http.post('/payment/records/create/', payment, A1)).data
  const [item] = (await read(`/payment/records/${id}/`)).payment_details
  expect(item).toMatchObject({ remaining_count: before.remaining_count + 10, can_edit_latest: true })

  const correction = {
    amount: 90_000,
    memo: '',
    initial_count: 10,
    count_validity_date: null,
    applied_start_date: null,
    next_payment_date: null,
    alert_before_days: null,
    alert_when_remaining_count: null,
    alert_type: 'none',
  }
  await http.patch(`/payment/details/${item.id}/`, correction, A1)
  const { results } = await read('/payment/records/', { payment_type: 'count', page_size: -1 })
  const listed = results.find((row: any) => row.payment_detail_id === item.id)
  expect(listed).toMatchObject({ total_amount: 90_000, remaining_count: item.remaining_count })
  const after = await read('/payment/dashboard/')
  expect(after.comparison.current_total - totals.comparison.current_total).toBe(90_000)

  await http.delete(`/payment/details/${item.id}/`, A1)
  expect(await read('/payment/latest-count-remaining/', rest)).toEqual(before)
  const changes = (await read('/payment/audit-logs/')).results.slice(-3)
  expect(changes.map(({ changed_field }: any) => changed_field)).toEqual(['created', 'amount', 'deleted'])
})

it('keeps a visit used if it was used after a payment that is then deleted', async () => {
  const left = async () =>
    (await read('/payment/latest-count-remaining/', { member_id: '2', lesson_id: 3 })).remaining_count
  await http.post('/payment/records/create/', payment, A1)
  const before = await left()
  const { id } = (await http.post('/payment/records/create/', payment, A1)).data
  const [item] = (await read(`/payment/records/${id}/`)).payment_details
  server.world.rows(payments, 'A1').get(item.id).remaining_count!--
  await http.delete(`/payment/details/${item.id}/`, A1)
  expect(await left()).toBe(before - 1)
})

it.each([
  ['a lesson is added to', { lesson_id: 1, payment_type: 'period', amount: 50_000 }],
  ['an item becomes a pass in', { ...pass, payment_type: 'period', initial_count: null }],
])('adds new visits to those left, and removes only these when %s a payment', async (_how, first) => {
  const left = async () =>
    (await read('/payment/latest-count-remaining/', { member_id: '2', lesson_id: 3 })).remaining_count
  await http.post('/payment/records/create/', payment, A1)
  const before = await left()
  const { id } = (await http.post('/payment/records/create/', { ...payment, lesson_items: [first] }, A1)).data
  await http.put(`/payment/records/${id}/`, payment, A1)
  expect(await left()).toBe(before + 10)
  const [item] = (await read(`/payment/records/${id}/`)).payment_details
  await http.delete(`/payment/details/${item.id}/`, A1)
  expect(await left()).toBe(before)
})

it('handles a bill from sending it to settling its cancelled payment', async () => {
  const bill = { ...payment, phone: '010-1234-5678', product_name: '수업료', request_key: 'k1' }
  expect((await refused(http.post('/payment/payssam/invoices/', bill, A1)))[0]).toBe(400)
  await http.post('/payment/records/create/', payment, B2)
  const { id } = (await http.post('/payment/payssam/invoices/', bill, B2)).data
  expect((await http.post('/payment/payssam/invoices/', bill, B2)).data.id).toBe(id)
  expect((await read('/payment/payssam/invoices/', { request_key: 'k1' }, B2)).results).toHaveLength(1)

  const atService = () => http.get('/payssam/bills/', { params: { center: 'B2', bill: id } })
  const invoice = () => read(`/payment/payssam/invoices/${id}/`, {}, B2)
  const left = async () =>
    (await read('/payment/latest-count-remaining/', { member_id: '2', lesson_id: 3 }, B2)).remaining_count
  const period = { person_id: '2', period_start: '2026-03-02', period_end: '2026-03-02' }
  const certified = async () =>
    (await read('/documents/certificates/payments/', period, B2)).rows.map(({ amount }: any) => amount)
  const before = await left()
  await atService()
  expect([(await invoice()).posting_status, await left()]).toEqual(['posted', before + 10])
  expect(await certified()).toEqual([100_000, 100_000])
  const items = await read('/payment/details/by-member/2/', {}, B2)
  const record = items.find((item: any) => item.payssam_invoice_id === id).payment_record_id
  expect((await refused(http.put(`/payment/records/${record}/`, payment, B2)))[0]).toBe(409)
  await atService()
  expect(await certified()).toEqual([100_000])
  const { cancellation_review } = await invoice()
  expect(cancellation_review.rows).toMatchObject([{ requires_remaining: true, target_remaining: before }])
  const settle = { action: 'resolve_cancel', note: '두 번 나왔습니다.', remaining_counts: { 3: 7 } }
  const settled = await http.post(`/payment/payssam/invoices/${id}/`, { ...settle, revision: 1 }, B2)
  expect([settled.data.posting_status, await left()]).toEqual(['reversed', 7])
})

it('lists expired payments of every kind', async () => {
  const due = (payment_type: string) => read('/payment/delinquent/', { payment_type, page_size: -1 })
  const [periods, passes] = [await due('period'), await due('count')]
  expect(periods.results.every((row: any) => row.next_payment_date < '2026-03-02')).toBe(true)
  expect(periods.count).toBeGreaterThan(3)
  expect(new Set(passes.results.map((row: any) => row.remaining_count))).toEqual(new Set([0, 1, 3, 10]))
  expect(passes.low_count).toBeGreaterThan(1)
})

it('lists no payments of former members', async () => {
  const listed = async () =>
    (await read('/payment/records/', { payment_type: 'count', page_size: -1 })).results.map(
      (row: any) => row.member_pk,
    )
  const [member] = await listed()
  const leave = {
    member_ids: [member],
    add_tag_ids: [],
    remove_tag_ids: [],
    is_withdrawn: true,
    end_day: '2026-03-01',
  }
  await http.post('/member/bulk-update/', leave, A1)
  expect(await listed()).not.toContain(member)
})

it('shows at a sign-up whether its lesson has been paid', async () => {
  const signUps = () => read('/lesson/9/applications/registrations/')
  const { member_id } = (await signUps()).find(({ payment_status }: any) => !payment_status)
  const item = { ...pass, lesson_id: 9 }
  await http.post(
    '/payment/records/create/',
    { ...payment, member: String(member_id), lesson_items: [item] },
    A1,
  )
  const row = (await signUps()).find((one: any) => one.member_id === member_id)
  expect(row.payment_status).toBe('paid')
  expect((await read(`/payment/details/${row.payment_detail_id}/`)).lesson_id).toBe(9)
})

it.each([
  ['sms', '01012345678', 100, { success: true }, 14],
  ['kakao', '01012345678', 100, { success: true }, 9],
  [
    'sms',
    '01012345678',
    10,
    { success: false, message: '포인트가 부족합니다. 충전한 뒤 다시 보내 주세요.' },
    0,
  ],
  ['sms', '01000000009', 100, { success: false, message: '결번이거나 사용하지 않는 번호입니다.' }, 0],
  ['push', '', 0, { success: true }, 0],
] as const)('reports the result of a payment request by %s to "%s" with %i points', async (...given) => {
  const [payment_alert_type, tel, balance, answer, cost] = given
  const rows = server.world.rows
  const [item] = rows(payments, 'A1').rows
  const family = [{ id: 5 }] as never
  Object.assign(rows(members, 'A1').get(item!.member), { payment_alert_type, tel, linked_users: family })
  const points = rows(messagePoints, 'A1').get(1)
  points.balance = balance
  const before = rows(inbox).rows.length

  const request = { payment_detail_id: item!.id }
  expect((await http.post('/notification/send-warning/', request, A1)).data).toEqual(answer)
  expect(rows(messageHistory, 'A1').rows.at(-1)).toMatchObject({
    alert_type: 'payment',
    is_success: answer.success,
  })
  expect(balance - points.balance).toBe(cost)
  expect(rows(inbox).rows.length - before).toBe(Number(payment_alert_type === 'push'))
})
