import { expect, it } from 'vitest'
import type { DelinquentEntry } from '@/api/payments'
import { dueText, paymentTarget, targetBadge } from './targets'

const TODAY = '2026-03-10'
const count = (remaining_count: number | null | undefined, count_validity_date?: string) =>
  ({ payment_type: 'count', remaining_count, count_validity_date }) as const

it.each<[DelinquentEntry, string, string]>([
  [{ payment_type: 'period', next_payment_date: TODAY }, '정상', '다음 납부일 2026-03-10'],
  [{ payment_type: 'period', next_payment_date: '2026-03-09T00:00' }, '기간 만료', '다음 납부일 2026-03-09'],
  [{ payment_type: 'period' }, '기간 만료', '다음 납부일 -'],
  [count(0, '2026-09-01'), '횟수 소진', '잔여 0회 · 유효 2026-09-01'],
  [count(3), '잔여 부족', '잔여 3회 · 유효 -'],
  [count(1, TODAY), '잔여 부족', '잔여 1회 · 유효 2026-03-10'],
  [count(4, '2026-03-09'), '기간 만료', '잔여 4회 · 유효 2026-03-09'],
  [count(null, '2026-03-09'), '횟수 소진', '잔여 -회 · 유효 2026-03-09'],
  [count(undefined, '2026-03-09'), '기간 만료', '잔여 -회 · 유효 2026-03-09'],
  [count(null), '정상', '잔여 -회 · 유효 -'],
])('%o: %s', (row, label, due) => {
  expect(targetBadge(row, TODAY).label).toBe(label)
  expect(dueText(row)).toBe(due)
})

it('finds the ids of the payment and the member in any of their fields', () => {
  expect(paymentTarget({ id: 5, detail_id: 8, member: 3, name: '김하늘' }, 0)).toMatchObject({
    id: 5,
    detailId: 8,
    memberKey: 3,
    member_name: '김하늘',
  })
})
