import { expect, it } from 'vitest'
import type { PaymentListRow } from '@/api/payments'
import { paymentRisk, paymentRow } from './paymentRows'

const TODAY = '2026-03-10'
it.each<[Partial<PaymentListRow>, string]>([
  [{ payment_type: 'period', next_payment_date: '2026-03-10T09:00' }, 'warn'],
  [{ payment_type: 'period', next_payment_date: '2026-03-09' }, 'danger'],
  [{ payment_type: 'period', next_payment_date: '2026-03-18' }, 'normal'],
  [{ payment_type: 'period' }, 'normal'],
  [{ payment_type: 'count', remaining_count: 0, count_validity_date: '2026-09-01' }, 'danger'],
  [{ payment_type: 'count', remaining_count: 3 }, 'warn'],
  [{ payment_type: 'count', remaining_count: 4, count_validity_date: TODAY }, 'normal'],
  [{ payment_type: 'count', remaining_count: null, count_validity_date: '2026-03-09' }, 'danger'],
  [{ payment_type: 'count', remaining_count: null }, 'normal'],
  [{ payment_type: 'one_time', next_payment_date: '2026-01-01' }, 'normal'],
])('%o is %s', (row, risk) => expect(paymentRisk(row, TODAY)).toBe(risk))

it('distinguishes rows without an id, and offers no changes to payments by invoice', () => {
  expect(paymentRow({}, 3, '관원')).toMatchObject({
    id: 'period-3',
    member_name: '관원',
    correctable: undefined,
  })
  expect(paymentRow({ payment_detail_id: 8, payment_type: 'count' }, 1, '')).toMatchObject({
    id: 'count-8',
    correctable: 8,
  })
  expect(paymentRow({ payment_detail_id: 8, payssam_invoice_id: 2 }, 1, '').correctable).toBeUndefined()
})
