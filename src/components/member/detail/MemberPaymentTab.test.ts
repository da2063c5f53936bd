import { expect, it, vi } from 'vitest'
import { reactive } from 'vue'
import { staffAccess } from '../../../../local-server/tables/centers'
import { payments } from '../../../../local-server/tables/payments'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { buttons, press } from '../../../../tests/page'
import MemberPaymentTab from './MemberPaymentTab.vue'

const server = useLocalServer()
const paid = (member: number) => server.world.rows(payments, 'A1').rows.filter((row) => row.member === member)
const text = () => document.body.textContent
const dialog = () => document.querySelector('[role=dialog]')

async function open(memberId: number, account = 'owner') {
  await server.signIn(account)
  const props = reactive({ memberId })
  const app = await mountApp(MemberPaymentTab, props, `/center/A1/member/${memberId}`)
  return { ...app, props }
}
async function askToDelete() {
  await vi.waitFor(() => expect(buttons('삭제')[0]).toBeTruthy())
  buttons('삭제')[0]!.click()
  await vi.waitFor(() => expect(dialog()).toBeTruthy())
}
const answer = (name: string) => buttons(name).at(-1)!.click()

it('opens on the first payment type with payments, and remembers it', async () => {
  localStorage.setItem('memberPaymentTab-A1-3', 'mixed')
  await open(3)
  await vi.waitFor(() => expect(document.querySelector('[aria-selected=true]')?.textContent).toBe('일회성'))
  expect(localStorage.getItem('memberPaymentTab-A1-3')).toBe('one_time')
  expect(text()).toContain('총 2건')
})

it('deletes the latest payment only after a confirmation', async () => {
  await open(1)
  await askToDelete()
  const [latest] = paid(1)
  expect(dialog()!.textContent).toContain(`${latest!.member_name} · 초등부`)
  expect([buttons('수정 불가').length, buttons('삭제 불가')[0]!.disabled]).toEqual([1, true])
  answer('취소')
  await vi.waitFor(() => expect(dialog()).toBeNull())
  expect(paid(1)).toContain(latest)

  await askToDelete()
  answer('삭제')
  await vi.waitFor(() => expect(text()).toContain('삭제 완료'))
  await vi.waitFor(() => expect(text()).toContain('총 2건'))
  expect(paid(1)).not.toContain(latest)
})

it('shows the current amount before deleting a payment that a colleague has refunded in part', async () => {
  await open(1)
  await vi.waitFor(() => expect(buttons('삭제')[0]).toBeTruthy())
  paid(1)[0]!.amount = 51_000
  await askToDelete()
  expect(dialog()!.textContent).toContain('51,000원')
})

it('opens no second question while a payment is being deleted', async () => {
  await open(1)
  await askToDelete()
  const deletion = server.hold('DELETE /payment/details/{id}/')
  answer('삭제')
  await vi.waitFor(() => expect(dialog()).toBeNull())
  buttons('삭제')[0]!.click()
  await settled()
  expect([text()!.includes('삭제 완료'), dialog()]).toEqual([false, null])
  deletion.release()
  await vi.waitFor(() => expect(text()).toContain('총 2건'))
})

it('allows editing an older payment whose date has the wrong year', async () => {
  const [latest] = paid(1)
  const { id: _id, ...values } = latest!
  const slip = { actual_payment_date: '2001-01-01', payment_record_created_at: new Date().toISOString() }
  server.world.rows(payments, 'A1').add({ ...values, ...slip, payment_record_id: 99_999 })
  const { router } = await open(1)
  await vi.waitFor(() => expect(text()).toContain('2001-01-01'))
  // Older payments with a correct date can't be edited.
  expect([buttons('수정').length, buttons('수정 불가').length, buttons('삭제').length]).toEqual([3, 1, 2])
  const row = [...document.querySelectorAll('tr')].find(({ textContent }) =>
    textContent.includes('2001-01-01'),
  )
  await press('수정', row)
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/center/A1/payment/99999/edit'))
})

const UNKNOWN = '삭제 결과를 확인하지 못했습니다. 현재 납부 내역을 확인해 주세요.'
it.each([
  [{ status: 403, body: { detail: '이미 사용한 횟수가 있습니다.' } }, '이미 사용한 횟수가 있습니다.', 3],
  [{ status: 400, body: { detail: ['환불한 납부입니다.'] } }, '환불한 납부입니다.', 3],
  [{ status: 408, body: { detail: '시간 초과' } }, UNKNOWN, 3],
  [{ status: 500, body: { detail: '서버 오류' } }, UNKNOWN, 3],
  // The payment was deleted, but the response was lost: the list shows it.
  [{ lost: true }, UNKNOWN, 2],
])('reports how a deletion failed: %o', async (fault, message, left) => {
  await open(1)
  await askToDelete()
  server.world.faults = [{ route: 'DELETE /payment/details/{id}/', ...fault }]
  answer('삭제')
  await vi.waitFor(() => expect(document.querySelector('[role=alert]')?.textContent).toBe(message))
  await vi.waitFor(() => expect(text()).toContain(`총 ${left}건`))
  expect(text()).not.toContain('삭제 완료')
})

it('closes the question when another member is shown', async () => {
  const { props } = await open(1)
  await askToDelete()
  const before = [...paid(1), ...paid(4)]
  props.memberId = 4
  await vi.waitFor(() => expect(dialog()).toBeNull())
  await vi.waitFor(() => expect(text()).toContain('총 26건'))
  expect([...paid(1), ...paid(4)]).toEqual(before)
})

it("shows payments without actions to employees who can't manage them", async () => {
  const resources = server.world.rows(staffAccess, 'A1').get(2).resources
  resources.find(({ key }) => key === 'payments')!.permissions = { view: true }
  await open(1, 'staff')
  await vi.waitFor(() => expect(text()).toContain('총 3건'))
  expect(text()).not.toMatch(/납부 등록|관리/)
})

it('refuses to delete a payment that has been used meanwhile', async () => {
  await open(1)
  await askToDelete()
  const before = paid(1).length
  for (const row of paid(1)) Object.assign(row, { initial_count: 10, remaining_count: 9 })
  answer('삭제')
  await vi.waitFor(() => expect(text()).toContain('이미 사용한 횟수가 있어 삭제할 수 없습니다.'))
  expect(paid(1)).toHaveLength(before)
})
