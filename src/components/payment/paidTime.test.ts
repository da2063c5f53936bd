import { describe, expect, it } from 'vitest'
import type { PaymentItem } from '@/api/payments'
import { doubtAbout, dueAfter, isPaidOn, owedFrom, paidTerms, paidUntil, startAfter } from './paidTime'

/** "2026-12-27 2027-01-27": paid from the one day, due again on the other. */
const paid = (...terms: string[]) =>
  terms.map((term) => {
    const [start = '', next = ''] = term.split(' ')
    return { start, next }
  })

describe('what a payment pays for', () => {
  it.each([
    // case, paid already, day on which the money came, first day that is owed, suggested start, next payment
    ['nothing paid yet', [], '2027-01-12', '', '2027-01-12', '2027-02-12'],
    ['on the due day', ['2026-12-05 2027-01-05'], '2027-01-05', '', '2027-01-05', '2027-02-05'],
    ['early', ['2026-12-20 2027-01-20'], '2027-01-11', '', '2027-01-20', '2027-02-20'],
    ['twice early', ['2026-12-20 2027-02-20'], '2027-01-11', '', '2027-02-20', '2027-03-20'],
    ['late', ['2026-12-01 2027-01-01'], '2027-01-12', '2027-01-01', '2027-01-12', '2027-02-12'],
    ['after a long pause', ['2026-01-01 2026-02-01'], '2027-01-12', '2026-02-01', '2027-01-12', '2027-02-12'],
    [
      'with a month missing before the running one',
      ['2026-11-27 2026-12-27', '2027-01-27 2027-02-27'],
      '2027-02-02',
      '2026-12-27',
      '2027-02-27',
      '2027-03-27',
    ],
    [
      'early, after some days that nobody has paid',
      ['2026-11-05 2026-12-05', '2026-12-08 2027-01-08'],
      '2027-01-05',
      '',
      '2027-01-08',
      '2027-02-08',
    ],
    [
      'after a pause that lies long ago',
      ['2025-11-10 2025-12-10', '2026-03-10 2027-01-10'],
      '2027-01-10',
      '',
      '2027-01-10',
      '2027-02-10',
    ],
    ['on the 31st', ['2026-12-31 2027-01-31'], '2027-01-31', '', '2027-01-31', '2027-02-28'],
    [
      'on the 31st, after a February',
      ['2027-01-31 2027-02-28'],
      '2027-02-28',
      '',
      '2027-02-28',
      '2027-03-31',
    ],
    [
      'on the 29th, after a February',
      ['2027-01-29 2027-02-28'],
      '2027-02-28',
      '',
      '2027-02-28',
      '2027-03-29',
    ],
    ['on the 30th, in a leap year', ['2027-12-30 2028-01-30'], '2028-01-30', '', '2028-01-30', '2028-02-29'],
    ['on the 30th, after that', ['2028-01-30 2028-02-29'], '2028-02-29', '', '2028-02-29', '2028-03-30'],
  ])('%s', (_case, terms, day, owed, start, next) => {
    const before = paid(...terms)
    expect([owedFrom(before, day), startAfter(before, day, '2027-01-12')]).toEqual([owed, start])
    expect(dueAfter(before, start)).toBe(next)
  })

  it.each([
    ['the only missing month', '2026-12-27', '2027-02-27'],
    ['the first of two missing months', '2026-11-27', '2026-12-27'],
  ])('%s is paid later', (_case, start, next) =>
    expect(dueAfter(paid('2026-10-27 2026-11-27', '2027-01-27 2027-02-27'), start)).toBe(next),
  )
})

describe('what is asked about', () => {
  const before = paid('2026-11-27 2026-12-27', '2027-01-27 2027-02-27')
  it.each([
    ['the next month', '2027-02-27', '2027-03-27', undefined],
    ['three months', '2027-02-27', '2027-05-27', undefined],
    ['the missing month', '2026-12-27', '2027-02-27', undefined],
    ['the overdue month up to the next paid one', '2026-12-27', '2027-01-27', undefined],
    ['a term that moves the next payment forward', '2027-01-20', '2027-02-20', 'endsBeforePaid'],
    ['a slip in the year', '2026-02-27', '2026-03-27', 'endsBeforePaid'],
  ])('%s', (_case, start, next, doubt) =>
    expect(doubtAbout({ start, next }, before, '2027-02-02', '2027-02-02')).toBe(doubt),
  )
  it('a term that is over', () =>
    expect(doubtAbout({ start: '2026-01-03', next: '2026-02-03' }, [], '2027-01-15', '2027-01-15')).toBe(
      'isOver',
    ))
})

const item = (
  paidOn: string,
  start: string,
  next: string,
  changes: Partial<PaymentItem> = {},
): PaymentItem => ({
  id: 1,
  lesson_id: 2,
  payment_type: 'period',
  actual_payment_date: paidOn,
  applied_start_date: start,
  next_payment_date: next,
  ...changes,
})

it('goes by the days of one lesson, whatever came last', () => {
  const terms = paidTerms(
    [
      item('2027-02-02', '2026-12-27', '2027-01-27T00:00'),
      item('2027-01-28', '2027-01-27', '2027-02-27'),
      item('2027-02-02', '2027-02-27', '2027-03-27', { lesson_id: 3 }),
      item('2027-02-02', '', '', { payment_type: 'count', count_validity_date: '2027-12-31' }),
      item('2027-02-02', '', '', { payment_type: 'one_time' }),
    ],
    '2',
  )
  expect(terms).toEqual(paid('2026-12-27 2027-01-27', '2027-01-27 2027-02-27'))
  expect(paidUntil(terms)).toBe('2027-02-27')
  expect(['2026-12-26', '2027-02-02', '2027-02-27'].map((day) => isPaidOn(terms, day))).toEqual([
    false,
    true,
    false,
  ])
})

it('takes the end of a term for a slip when its days are paid again', () => {
  const [slip, next] = [
    item('2027-01-05', '2027-01-05', '2028-02-05'),
    item('2027-02-05', '2027-02-05', '2027-03-05'),
  ]
  expect(paidTerms([next, slip], 2)).toEqual(paid('2027-01-05 2027-02-05', '2027-02-05 2027-03-05'))
})
