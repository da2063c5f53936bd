import { expect, it } from 'vitest'
import { useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { says } from '../../../../tests/page'
import PaymentFigures from './PaymentFigures.vue'
import { axisAmount, comparePayments, sharesOf } from './figures'

it.each([
  [150_000_000, '1.5억'],
  [25_000, '3만'],
  [9_500, '9,500'],
])('%i won on an axis reads %s', (won, text) => expect(axisAmount(won)).toBe(text))

it('compares with the same days of the last month', () => {
  const days = { previous_start: '2026-02-01', previous_end: '2026-02-05' }
  const compare = (current: number, previous: number) =>
    comparePayments({ ...days, current_total: current, previous_total: previous })
  expect(compare(5000, 10_000)).toEqual({
    difference: '-5,000원',
    note: '2026.02.01 ~ 2026.02.05 · -50.0%',
    color: 'text-error',
  })
  expect(compare(7000, 7000)).toMatchObject({ difference: '0원', note: expect.stringContaining('+0.0%') })
  expect(compare(7000, 0)).toMatchObject({
    difference: '+7,000원',
    note: expect.stringContaining('전월 0원 · 증감률 없음'),
    color: 'text-success',
  })
  // Last month had only refunds.
  expect(compare(20_000, -10_000)).toMatchObject({
    difference: '+30,000원',
    note: expect.stringContaining('+300.0%'),
  })
  expect(comparePayments(null)).toBeUndefined()
})

it('sorts the largest share first, and keeps each colour', () => {
  expect(sharesOf(['현금', '카드', '기타'], [1, 3])).toMatchObject([
    { label: '카드', rate: 75, color: '#10b981' },
    { label: '현금', rate: 25, color: '#3b82f6' },
    { label: '기타', rate: 0, color: '#f59e0b' },
  ])
})

useLocalServer()
it('shows the available figures without a comparison or payments', async () => {
  await mountApp(PaymentFigures, { statistics: { comparison: null, record_count: 0 } })
  await says('비교 기준 확인 필요')
  await says('최근 14일0건')
  await says('집계할 납부 기록 없음')
})

it('counts the payments of all fourteen days', async () => {
  await mountApp(PaymentFigures, { statistics: { comparison: null, record_count: 3, daily_counts: [1, 2] } })
  await says('최근 14일3건')
})
