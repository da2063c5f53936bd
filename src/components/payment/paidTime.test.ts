import { expect, it } from 'vitest'
import { suggestNextPaymentDate, type PaymentItem } from '@/api/payments'
import { paidTime } from './paidTime'

const LESSON = 2
const item = (changes: Partial<PaymentItem>): PaymentItem => ({
  id: 1,
  lesson_id: LESSON,
  payment_type: 'period',
  ...changes,
})
/**
 * Creates payments from texts such as "2026-12-27 2027-01-27": the first paid day and the day when the next payment is
 * due. A third day is the one on which the money came, if that wasn't the first paid day. The id of the payment may follow.
 */
const paid = (...terms: string[]) =>
  terms.map((term) => {
    const [start = '', next = '', paidOn = start, id = 0] = term.split(' ')
    return item({
      applied_start_date: start,
      next_payment_date: next,
      actual_payment_date: paidOn,
      payment_record_id: Number(id),
    })
  })

it.each([
  // Case, paid already, day on which the money came (the form is filled in one day later), owed from, suggested start, next payment.
  ['nothing paid yet', [], '2027-01-12', '', '2027-01-12', '2027-02-12'],
  ['on the due day', ['2026-12-05 2027-01-05'], '2027-01-05', '', '2027-01-05', '2027-02-05'],
  ['early', ['2026-12-20 2027-01-20'], '2027-01-11', '', '2027-01-20', '2027-02-20'],
  ['twice early', ['2026-12-20 2027-02-20'], '2027-01-11', '', '2027-02-20', '2027-03-20'],
  ['in arrears', ['2026-12-01 2027-01-01'], '2027-01-12', '2027-01-01', '2027-01-12', '2027-02-12'],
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
    'when the missing month was paid after the running one',
    ['2027-01-27 2027-02-27', '2026-12-27 2027-01-27 2027-02-01'],
    '2027-02-02',
    '',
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
  [
    'after a mistyped year that the next payment has corrected',
    ['2027-01-05 2028-02-05', '2027-02-05 2027-03-05'],
    '2027-03-05',
    '',
    '2027-03-05',
    '2027-04-05',
  ],
  ['on the 31st', ['2026-12-31 2027-01-31'], '2027-01-31', '', '2027-01-31', '2027-02-28'],
  ['on the 31st, after a February', ['2027-01-31 2027-02-28'], '2027-02-28', '', '2027-02-28', '2027-03-31'],
  ['on the 29th, after a February', ['2027-01-29 2027-02-28'], '2027-02-28', '', '2027-02-28', '2027-03-29'],
  ['on the 30th, in a leap year', ['2027-12-30 2028-01-30'], '2028-01-30', '', '2028-01-30', '2028-02-29'],
  ['on the 30th, after that', ['2028-01-30 2028-02-29'], '2028-02-29', '', '2028-02-29', '2028-03-30'],
])('suggests a term: %s', (_case, terms, day, owedFrom, start, next) => {
  const today = new Date(Date.parse(day) + 86_400_000).toISOString().slice(0, 10)
  const time = paidTime(paid(...terms), { lesson_id: String(LESSON) }, { day, today })
  expect(time).toMatchObject({ owedFrom, start, next, kind: 'period', doubt: undefined })
})

it.each([
  ['on its due day', '2027-01-27 2027-02-27', '2027-02-27'],
  ['a day early', '2027-01-26 2027-02-26', '2027-02-26'],
  ['some days late', '2027-02-02 2027-03-02', '2027-03-02'],
])('ends a missing month after the next one, which was paid %s', (_case, term, next) => {
  const payments = paid('2026-11-27 2026-12-27', term)
  const payment = { lesson_id: LESSON, applied_start_date: '2026-12-27' }
  const time = paidTime(payments, payment, { today: '2027-02-05' })
  expect(time).toMatchObject({ owedFrom: '2026-12-27', next, doubt: undefined })
})

it.each(['2026-12-27', '2026-12-30'])(
  'ends a forgotten month from %s with its own days, without a warning',
  (start) => {
    const payments = paid('2026-11-27 2026-12-27', '2027-01-27 2027-02-27')
    const payment = { lesson_id: LESSON, applied_start_date: start }
    const time = paidTime(payments, payment, { day: start, today: '2027-02-05' })
    expect(time).toMatchObject({ next: suggestNextPaymentDate(start), doubt: undefined })
  },
)

it.each([
  // Case, terms paid in this lesson, recorded term and payment day, term in this lesson.
  ['three months', ['2026-01-01 2027-03-10'], '2027-02-02 2027-05-02', '2027-03-10 2027-06-10'],
  ['two weeks', ['2026-01-01 2027-02-20'], '2027-02-02 2027-02-16', '2027-02-20 2027-03-06'],
  [
    'a month that followed those of the other lesson',
    ['2026-01-01 2027-02-01'],
    '2027-03-01 2027-04-01 2027-02-01',
    '2027-02-01 2027-03-01',
  ],
  [
    'the same, paid four weeks late',
    ['2026-01-01 2027-01-04'],
    '2027-03-01 2027-04-01 2027-02-01',
    '2027-02-01 2027-03-01',
  ],
  [
    'a month from a lesson that is due eleven days later',
    ['2027-01-04 2027-02-04'],
    '2027-02-15 2027-03-15 2027-02-04',
    '2027-02-04 2027-03-04',
  ],
  [
    'a month paid ahead, to a lesson that was never paid',
    [],
    '2027-03-01 2027-04-01 2027-02-01',
    '2027-03-01 2027-04-01',
  ],
  [
    'a month paid some days early, to a lesson that was paid until last year',
    ['2026-10-04 2026-11-04'],
    '2027-02-04 2027-03-04 2027-02-01',
    '2027-02-04 2027-03-04',
  ],
  [
    'the month before one that was moved first',
    ['2026-12-04 2027-01-04', '2027-02-04 2027-03-04'],
    '2027-01-04 2027-02-04',
    '2027-01-04 2027-02-04',
  ],
  [
    'the month before a paid one, from a lesson that is due eleven days later',
    ['2026-12-04 2027-01-04', '2027-02-04 2027-03-04'],
    '2027-01-15 2027-02-15 2027-01-04',
    '2027-01-04 2027-02-04',
  ],
  [
    'a missing month that was paid after the next one',
    ['2026-12-04 2027-01-04', '2027-02-04 2027-03-04'],
    '2027-01-04 2027-02-04 2027-02-10',
    '2027-01-04 2027-03-04',
  ],
  [
    'the month before one that was paid on the same day',
    ['2027-02-04 2027-03-04 2027-01-04 12'],
    '2027-01-04 2027-02-04 2027-01-04 9',
    '2027-01-04 2027-02-04',
  ],
  [
    'the same, but recorded after it',
    ['2027-02-04 2027-03-04 2027-01-04 9'],
    '2027-01-04 2027-02-04 2027-01-04 12',
    '2027-01-04 2027-03-04',
  ],
  [
    'three months before a paid one',
    ['2026-12-04 2027-01-04', '2027-02-04 2027-03-04'],
    '2027-01-04 2027-04-04',
    '2027-03-04 2027-06-04',
  ],
  [
    'a February, to a lesson that is paid on the 30th',
    ['2027-01-30 2027-02-28'],
    '2027-02-28 2027-03-28',
    '2027-02-28 2027-03-30',
  ],
])('moves a payment to another lesson: %s', (_case, terms, moved, expected) => {
  const [recorded] = paid(moved)
  const payment = { lesson_id: LESSON, payment_type: 'period' as const, recorded: recorded as object }
  const { actual_payment_date, payment_record_id } = recorded!
  const when = { day: actual_payment_date!, today: '2027-02-10', id: String(payment_record_id) }
  const { start, next, doubt } = paidTime(paid(...terms), payment, when)
  expect([`${start} ${next}`, doubt]).toEqual([expected, undefined])
})

it('counts no days as owed before a pass, whose visits were used instead', () => {
  const [before, after] = paid('2026-11-05 2026-12-05', '2027-01-20 2027-02-20')
  const pass = item({ payment_type: 'count', actual_payment_date: '2026-12-06' })
  const owedFrom = (payments: PaymentItem[]) =>
    paidTime(payments, { lesson_id: LESSON }, { today: '2027-02-10' }).owedFrom
  expect([owedFrom([before!, after!]), owedFrom([before!, pass, after!])]).toEqual(['2026-12-05', ''])
})

it('asks when a fee covers only the few days that a late payment has left out', () => {
  const payments = paid('2026-11-05 2026-12-05', '2026-12-08 2027-01-08')
  const payment = { lesson_id: LESSON, applied_start_date: '2026-12-05' }
  expect(paidTime(payments, payment, { today: '2027-01-05' }).doubt).toBe('endsBeforePaid')
})

it('counts only payments for the same lesson', () => {
  const [old, other] = paid('2027-01-11 2027-02-11', '2027-01-28 2027-02-28')
  const payments = [old!, { ...other!, lesson_id: 3 }]
  const startOf = (lesson_id: number) => paidTime(payments, { lesson_id }, { today: '2027-02-01' }).start
  expect([startOf(LESSON), startOf(3), startOf(4)]).toEqual(['2027-02-11', '2027-02-28', '2027-02-01'])
})

it.each([
  ['the next month', '2027-02-27', undefined, '2027-03-27', undefined],
  ['three months', '2027-02-27', '2027-05-27', '2027-05-27', undefined],
  ['the missing month', '2026-12-27', undefined, '2027-02-27', undefined],
  ['the missing month alone', '2026-12-27', '2027-01-27', '2027-01-27', undefined],
  ['last year', '2026-02-27', undefined, '2026-03-27', 'endsBeforePaid'],
  ['less than is paid', '2027-01-27', '2027-02-20', '2027-02-20', 'endsBeforePaid'],
])('asks about a slip: %s', (_case, start, chosen, next, doubt) => {
  const payment = { lesson_id: LESSON, applied_start_date: start, next_payment_date: chosen }
  const payments = paid('2026-11-27 2026-12-27', '2027-01-27 2027-02-27')
  expect(paidTime(payments, payment, { today: '2027-02-02' })).toMatchObject({ next, doubt })
})

it('asks about a mistyped year although all months since then are paid', () => {
  const payment = { lesson_id: LESSON, applied_start_date: '2026-01-27' }
  const payments = paid('2025-12-27 2026-08-27', '2026-08-27 2027-02-27')
  const asked = { next: '2026-02-27', doubt: 'endsBeforePaid' }
  expect(paidTime(payments, payment, { today: '2027-02-02' })).toMatchObject(asked)
})

it('asks about a mistyped year of a forgotten payment', () => {
  const payment = { lesson_id: LESSON, applied_start_date: '2025-12-27' }
  const payments = paid('2026-11-27 2026-12-27', '2027-01-27 2027-02-27')
  const days = { day: '2026-12-28', today: '2027-02-05' }
  expect(paidTime(payments, payment, days).doubt).toBe('endsBeforePayment')
})

it('asks when a payment keeps its dates in a lesson that is paid for longer', () => {
  const recorded = { applied_start_date: '2027-01-05', next_payment_date: '2027-02-05' }
  const payment = { lesson_id: LESSON, applied_start_date: '2027-01-05', recorded }
  const time = paidTime(paid('2026-12-01 2027-03-01'), payment, { day: '2027-01-05', today: '2027-01-10' })
  expect(time).toMatchObject({ next: '2027-02-05', doubt: 'endsBeforePaid' })
})

it.each([
  ['a fee that came on its due day', ['2026-11-01 2026-12-01']],
  ['the first fee', []],
])('asks nothing when %s is recorded weeks later', (_fee, terms) => {
  const days = { day: '2026-12-01', today: '2027-01-05' }
  const time = paidTime(paid(...terms), { lesson_id: LESSON }, days)
  expect(time).toMatchObject({ start: '2026-12-01', next: '2027-01-01', doubt: undefined })
})

it('asks about a first payment for days that are over', () => {
  const payment = { lesson_id: LESSON, applied_start_date: '2026-01-03' }
  expect(paidTime([], payment, { today: '2027-01-15' }).doubt).toBe('isOver')
})

it.each([
  ['2027-01-26', false],
  ['2027-01-27', true],
  ['2027-02-26', true],
  ['2027-02-27', false],
])('on %s, the running month is paid: %s', (today, isPaidToday) =>
  expect(paidTime(paid('2027-01-27 2027-02-27'), { lesson_id: LESSON }, { today })).toMatchObject({
    isPaidToday,
    until: '2027-02-27',
  }),
)

it.each([
  // Visits left, their last day, last day of the new visits, reason to ask the user first.
  [20, '2027-06-30', '2027-02-15', 'shortensPass'],
  [20, null, '2027-02-15', 'shortensPass'],
  [20, '2027-06-30', '2027-09-30', undefined],
  [20, '2027-06-30', '', undefined],
  [3, '2026-12-31', '2027-09-30', 'revivesPass'],
  [0, '2026-12-31', '2027-02-15', undefined],
])('with %s visits left until %s, asks about new ones until %j: %s', (left, until, valid, doubt) => {
  const pass = item({ payment_type: 'count', remaining_count: left, count_validity_date: until })
  const single = item({ id: 9, payment_type: 'one_time' })
  const payment = { lesson_id: LESSON, count_validity_date: valid }
  expect(paidTime([pass, single], payment, { today: '2027-01-15' })).toMatchObject({
    kind: 'count',
    visits: { left, until: until ?? '' },
    doubt,
  })
})
