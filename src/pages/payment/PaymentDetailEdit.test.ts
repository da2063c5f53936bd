import { expect, it, vi } from 'vitest'
import { createPayment } from '@/api/payments'
import { blankItem, blankPayment, paymentValues } from '@/components/payment/form/paymentForm'
import { chainOf, latest, payments } from '../../../local-server/tables/payments'
import { useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { choose, field, fill, press, says } from '../../../tests/page'
import PaymentDetailEdit from './PaymentDetailEdit.vue'

const server = useLocalServer()

it('moves the next payment date with the start, until somebody sets it', async () => {
  await server.signIn()
  const row = latest(server.world.rows(payments, 'A1').rows, chainOf).find(
    (one) => one.payment_type === 'period' && !one.payssam_invoice_id,
  )!
  Object.assign(row, { applied_start_date: '2026-01-28', next_payment_date: '2026-02-28' })
  await mountApp(PaymentDetailEdit, { detailId: String(row.id) }, `/center/A1/payment/details/${row.id}/edit`)
  await says('기간제 설정')
  const day = (label: string) =>
    document.querySelector<HTMLInputElement>(`[aria-label="${label}"][role=group]`)!
  await fill(day('적용 시작일'), '2026-02-22')
  await says('다음 납부일2026.3.22.')
  await fill(day('다음 납부일'), '2026-04-01')
  await fill(day('적용 시작일'), '2026-02-23')
  await press('저장')
  await vi.waitFor(() =>
    expect(row).toMatchObject({ applied_start_date: '2026-02-23', next_payment_date: '2026-04-01' }),
  )
})

it('shows the visits that are left of a pass refunded in part', async () => {
  await server.signIn()
  const row = latest(server.world.rows(payments, 'A1').rows, chainOf).find(
    (one) => one.payment_type === 'count',
  )!
  Object.assign(row, { initial_count: 10, remaining_count: 7 })
  await mountApp(PaymentDetailEdit, { detailId: String(row.id) }, `/center/A1/payment/details/${row.id}/edit`)
  await fill('등록 횟수', '3')
  expect(field('잔여횟수(참고)').value).toBe('0')
  await press('저장')
  await vi.waitFor(() => expect(row).toMatchObject({ initial_count: 3, remaining_count: 0 }))
})

it('keeps the recorded and typed reminder if it is switched off and on again', async () => {
  await server.signIn()
  const row = latest(server.world.rows(payments, 'A1').rows, chainOf).find(
    (one) => one.payment_type === 'count',
  )!
  const reminder = { alert_type: 'sms', alert_before_days: 5, alert_when_remaining_count: 2 } as const
  Object.assign(row, reminder)
  await mountApp(PaymentDetailEdit, { detailId: String(row.id) }, `/center/A1/payment/details/${row.id}/edit`)
  await says('횟수제 설정')
  await fill('알림 기준(일)', '7')
  await choose(field('알림 방식'), '미전송')
  expect(field('잔여 알림 기준').value).toBe('')
  await choose(field('알림 방식'), '문자')
  await fill('메모', '형제 할인')
  await press('저장')
  await vi.waitFor(() => expect(row).toMatchObject({ ...reminder, alert_before_days: 7, memo: '형제 할인' }))
})

it('keeps what a colleague has corrected meanwhile, and reports fields that both have changed', async () => {
  await server.signIn()
  const rows = latest(server.world.rows(payments, 'A1').rows, chainOf)
  const row = rows.find((one) => one.payment_type === 'count')!
  const { router } = await mountApp(
    PaymentDetailEdit,
    { detailId: String(row.id) },
    `/center/A1/payment/details/${row.id}/edit`,
  )
  await fill('메모', '형제 할인')
  await fill('금액', '90000')
  Object.assign(row, { amount: 300_000, initial_count: 20 })
  await press('저장')
  await says('그사이 다른 곳에서 변경된 항목이 있습니다: 금액.')
  expect(row).toMatchObject({ amount: 300_000, initial_count: 20, memo: '' })
  await press('저장')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('PaymentList'))
  expect(row).toMatchObject({ amount: 90_000, initial_count: 20, memo: '형제 할인' })
})

it('corrects the memo of an old payment without asking for unknown dates', async () => {
  await server.signIn()
  const row = latest(server.world.rows(payments, 'A1').rows, chainOf).find(
    (one) => one.payment_type === 'period' && !one.payssam_invoice_id,
  )!
  Object.assign(row, { applied_start_date: null, next_payment_date: null })
  await mountApp(PaymentDetailEdit, { detailId: String(row.id) }, `/center/A1/payment/details/${row.id}/edit`)
  await fill('메모', '형제 할인')
  await press('저장')
  await says('수정 완료')
  expect(row).toMatchObject({ memo: '형제 할인', applied_start_date: null, next_payment_date: null })
})

it('lets employees correct a payment that was recorded without a memo', async () => {
  await server.signIn()
  const item = { ...blankItem(), lesson_id: '3', amount: 150_000 }
  await createPayment('A1', paymentValues({ ...blankPayment(), member: '1', items: [item] }))
  const row = server.world.rows(payments, 'A1').rows.findLast(({ lesson_id }) => lesson_id === 3)!
  await server.signIn('teacher')
  await mountApp(PaymentDetailEdit, { detailId: String(row.id) }, `/center/A1/payment/details/${row.id}/edit`)
  await fill('금액', '90000')
  await press('저장')
  await vi.waitFor(() => expect(row.amount).toBe(90_000))
})
