import type { PaymentItem, PaymentType } from '../../src/api/payments'
import type { Sample } from '../core/sample'
import { table } from '../core/store'
import { lessons } from './lessons'
import { members } from './members'

type PaymentRow = PaymentItem & { member: number }

/** Type, lesson and days since the payment: nothing, changed kinds, used tickets, single payments only, a long history. */
const HISTORIES: [PaymentType, number, number][][] = [
  [],
  [
    ['period', 2, 12],
    ['period', 2, 42],
    ['count', 2, 73],
    ['period', 4, 12],
    ['one_time', 4, 12],
  ],
  [
    ['count', 3, 20],
    ['count', 1, 20],
    ['count', 3, 90],
    ['one_time', 3, 90],
  ],
  [
    ['one_time', 5, 8],
    ['one_time', 4, 200],
  ],
  Array.from({ length: 26 }, (_, month) => ['period', 2, 5 + month * 30]),
]
const TERMS = {
  period: (make: Sample, ago: number) => ({
    applied_start_date: make.day(-ago),
    next_payment_date: make.day(30 - ago),
  }),
  count: (make: Sample, ago: number) => ({
    initial_count: 10,
    remaining_count: ago % 30 ? 10 : 4,
    count_validity_date: ago % 30 ? make.day(90 - ago) : null,
  }),
  one_time: () => ({}),
}

export const payments = table<PaymentRow>('payments', (make) => {
  const titles = new Map(make.rows(lessons).rows.map(({ id, title }) => [id, title]))
  return make
    .rows(members)
    .rows.flatMap((member) => HISTORIES[member.id % HISTORIES.length]!.map((entry) => ({ member, entry })))
    .map(({ member, entry: [payment_type, lesson_id, ago] }, at) => ({
      id: at + 1,
      member: member.id,
      member_name: member.name,
      payment_type,
      lesson_id,
      lesson_title: titles.get(lesson_id),
      amount: make.pick([120_000, 150_000, 1_350_000]),
      actual_payment_date: make.day(-ago),
      payment_record_id: 1000 + member.id * 1000 - ago,
      payment_record_created_at: `${make.day(-ago)}T06:20:00Z`,
      ...TERMS[payment_type](make, ago),
    }))
})
