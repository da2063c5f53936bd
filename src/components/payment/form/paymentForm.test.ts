import { expect, it } from 'vitest'
import {
  blankItem,
  blankPayment,
  changeItem,
  editedPayment,
  paymentForm,
  paymentProblem,
  paymentValues,
  repeatedLessons,
  setStart,
  shownItem,
  storedPayment,
  type PaymentForm,
  type PaymentItemForm,
} from './paymentForm'

const item = (changes: Partial<PaymentItemForm> = {}) =>
  Object.assign(blankItem(), { lesson_id: '2', payment_type: 'period' }, changes)
const payment = (items: PaymentItemForm[], changes: Partial<PaymentForm> = {}): PaymentForm => ({
  ...blankPayment(),
  member: '5',
  date: '2026-03-02',
  items,
  ...changes,
})

it('suggests the next payment until somebody sets it by hand', () => {
  const paid = item()
  const nextFrom = (start: string) => {
    setStart(paid, start)
    return shownItem(paid, []).next_payment_date
  }
  expect(nextFrom('2025-01-31')).toBe('2025-02-28')
  expect(nextFrom('2025-02-10')).toBe('2025-03-10')
  paid.next_payment_date = '2025-03-05'
  expect(nextFrom('2025-02-20')).toBe('2025-03-05')
})

it('suggests no dates until earlier payments are loaded', () => {
  const month = { applied_start_date: '2099-01-31', next_payment_date: '2099-02-28' }
  const before = [{ id: 1, lesson_id: 2, payment_type: 'period' as const, ...month }]
  expect(shownItem(item(), undefined)).toMatchObject({ applied_start_date: '', next_payment_date: '' })
  expect(shownItem(item(), before).applied_start_date).toBe('2099-02-28')
  const chosen = item({ applied_start_date: '2099-05-05' })
  expect(shownItem(chosen, undefined).next_payment_date).toBe('2099-06-05')
})

it('uses the kind of the last payment, unless a kind or a start is set', () => {
  const pass = [{ id: 1, lesson_id: 2, payment_type: 'count' as const }]
  const kindOf = (changes: Partial<PaymentItemForm>) =>
    shownItem(item({ payment_type: undefined, ...changes }), pass).payment_type
  expect(kindOf({})).toBe('count')
  expect(kindOf({ lesson_id: '3' })).toBe('period')
  expect(kindOf({ payment_type: 'one_time' })).toBe('one_time')
  expect(kindOf({ applied_start_date: '2099-02-28' })).toBe('period')
})

it('requires no fields that a record leaves empty until they are edited', () => {
  const record = { member: 5, payment_details: [{ id: 1, lesson_id: 3, payment_type: 'period' as const }] }
  const form = paymentForm(record)
  const [imported] = form.items
  form.memo = '형제 할인'
  changeItem(imported!, { alert_type: 'sms' })
  changeItem(imported!, { payment_type: 'count' }).initial_count = '10'
  changeItem(imported!, { payment_type: 'period' })
  expect(paymentProblem(form)).toBeUndefined()
  expect(paymentValues(form)).toMatchObject({
    actual_payment_date: null,
    lesson_items: [{ applied_start_date: null, next_payment_date: null }],
  })
  imported!.next_payment_date = '2026-04-01'
  expect(paymentProblem(form)?.field).toBe('applied_start_date')
})

it("keeps the values that an item's kind and channel need", () => {
  const paid = item({ next_payment_date: '2026-04-09' })
  expect(changeItem(paid, { alert_type: 'sms' }).alert_before_days).toBe('3')
  expect(changeItem(paid, { payment_type: 'count', initial_count: '10' })).toMatchObject({
    next_payment_date: '2026-04-09',
    initial_count: '10',
    alert_before_days: '3',
  })
  expect(changeItem(paid, { payment_type: 'period' }).alert_before_days).toBe('3')
  const emptied = item({ applied_start_date: '' })
  expect(changeItem(emptied, { payment_type: 'period' }).applied_start_date).toBeUndefined()
})

it.each<[Partial<PaymentItemForm>, object]>([
  [{ payment_type: 'period' }, { initial_count: null, count_validity_date: null }],
  [{ payment_type: 'one_time' }, { initial_count: null, alert_before_days: null }],
  [{ alert_type: 'none' }, { alert_before_days: null }],
])('keeps everything typed for a stored pass after a wrong click on %o', (wrong, unused) => {
  const visits = { initial_count: 10, count_validity_date: '2026-09-30', alert_when_remaining_count: 2 }
  const reminder = { alert_type: 'sms' as const, alert_before_days: 5 }
  const pass = { id: 1, lesson_id: 3, payment_type: 'count' as const, ...visits, ...reminder }
  const record = { member: 5, payment_details: [pass] }
  const form = paymentForm(record)
  const [shown] = form.items
  shown!.initial_count = '12'
  const sent = () => editedPayment(record, form).lesson_items[0]
  const before = sent()
  expect(before).toMatchObject({ ...visits, ...reminder, initial_count: 12 })
  changeItem(shown!, wrong)
  expect(sent()).toMatchObject(unused)
  changeItem(shown!, { payment_type: 'count', alert_type: 'sms' })
  expect(sent()).toEqual(before)
})

it.each<[Required<Pick<PaymentItemForm, 'payment_type' | 'alert_type'>>, Partial<PaymentItemForm>]>([
  [{ payment_type: 'period', alert_type: 'none' }, { alert_type: 'sms' }],
  [{ payment_type: 'one_time', alert_type: 'sms' }, { payment_type: 'period' }],
])('leaves no edit behind in %o after a wrong click on %o', (stored, wrong) => {
  const form = paymentForm({ member: 5, payment_details: [{ id: 1, lesson_id: 3, ...stored }] })
  const before = structuredClone(form)
  expect(changeItem(form.items[0]!, wrong).alert_before_days).toBe('3')
  changeItem(form.items[0]!, stored)
  expect(form).toEqual(before)
})

it('sends stored values unchanged, except corrections of visits and unused fields', () => {
  const stored = {
    lesson_id: 3,
    payment_type: 'count' as const,
    amount: 150_000,
    initial_count: 10,
    count_validity_date: null,
    alert_when_remaining_count: 3,
    final_remaining_count: 7,
    adjust_reason: '휴관',
    alert_type: 'kakao' as const,
    alert_before_days: 5,
    applied_start_date: null,
    next_payment_date: null,
  }
  const record = {
    member: 5,
    payment_method: '지역화폐',
    actual_payment_date: '2026-03-02T00:00:00',
    memo: null,
  }
  const read = paymentForm({ ...record, payment_details: [{ id: 1, ...stored }] })
  expect(paymentValues(read)).toEqual({
    ...record,
    member: '5',
    actual_payment_date: '2026-03-02',
    lesson_items: [{ ...stored, final_remaining_count: null, adjust_reason: null }],
  })
  expect(paymentForm({ ...record, payment_details: [] }).items).toHaveLength(1)
})

it('leaves out only what the record lacks although its type uses it', () => {
  const reminder = { alert_type: 'sms' as const, alert_before_days: 3 }
  const month = { id: 1, lesson_id: 3, payment_type: 'period' as const, amount: 150_000, ...reminder }
  const pass = { ...month, id: 2, lesson_id: 4, payment_type: 'count' as const, initial_count: 10 }
  const record = { member: 5, memo: 'VIP**', payment_details: [month, pass] }
  const sent = JSON.parse(JSON.stringify(storedPayment(record)))
  const usual = { amount: 150_000, ...reminder, final_remaining_count: null, adjust_reason: null }
  const noVisits = { initial_count: null, count_validity_date: null, alert_when_remaining_count: null }
  const noTerm = { applied_start_date: null, next_payment_date: null }
  expect(sent).toEqual({
    member: '5',
    memo: 'VIP**',
    lesson_items: [
      { lesson_id: 3, payment_type: 'period', ...usual, ...noVisits },
      { lesson_id: 4, payment_type: 'count', ...usual, ...noTerm, initial_count: 10 },
    ],
  })
})

it('sends no days for a reminder that was switched off', () => {
  const fee = { id: 1, lesson_id: 3, payment_type: 'one_time' as const, amount: 30_000 }
  const record = {
    member: 5,
    payment_details: [{ ...fee, alert_type: 'sms' as const, alert_before_days: 3 }],
  }
  const form = paymentForm(record)
  changeItem(form.items[0]!, { alert_type: 'none' })
  const sent = { alert_type: 'none', alert_before_days: null }
  expect(editedPayment(record, form).lesson_items).toMatchObject([sent])
})

const period = (start: string, next: string) => ({ applied_start_date: start, next_payment_date: next })
const monthly = () => item(period('2026-03-02', '2026-04-02'))
const count = (changes: Partial<PaymentItemForm>) =>
  item({ ...period('', ''), payment_type: 'count', ...changes })
it.each([
  ['nothing', payment([monthly()]), undefined],
  ['the date before the member', payment([], { date: '', member: '' }), '납부일을 입력해 주세요.'],
  ['the member', payment([item({ lesson_id: '' })], { member: '' }), '회원을 선택해 주세요.'],
  ['no item', payment([]), '수업별 납부 항목을 추가해 주세요.'],
  ['one lesson twice', payment([item(), item()]), '같은 수업은 중복으로 추가할 수 없습니다.'],
  [
    'the first item before the second',
    payment([item({ amount: null }), item({ lesson_id: '' })]),
    '금액을 확인해 주세요.',
  ],
  ['a lesson', payment([monthly(), item({ lesson_id: '' })]), '수업을 선택해 주세요.'],
  ['a start', payment([item(period('', '2026-04-01'))]), '적용 시작일을 입력해 주세요.'],
  ['a next date', payment([item(period('2026-04-01', ''))]), '다음 납부일을 입력해 주세요.'],
  [
    'dates the wrong way round',
    payment([item(period('2026-04-02', '2026-04-01'))]),
    '다음 납부일은 적용 시작일보다 빠를 수 없습니다.',
  ],
  ['no visits', payment([count({})]), '등록 횟수를 확인해 주세요.'],
  ['half a visit', payment([count({ initial_count: '1.5' })]), '등록 횟수를 확인해 주세요.'],
  [
    'a threshold below none',
    payment([count({ initial_count: '1', alert_when_remaining_count: '-3' })]),
    '횟수는 0 이상의 정수로 입력해 주세요.',
  ],
  ['an empty pass', payment([count({ initial_count: '0', amount: 0 })]), undefined],
  [
    'half a date',
    payment([count({ initial_count: '1', isValidityIncomplete: true })]),
    '연도, 월, 일을 모두 선택해 주세요.',
  ],
])('finds wrong: %s', (_case, form, text) => expect(paymentProblem(form)?.text).toBe(text))

it('refuses fewer visits than are used already', () => {
  const pass = { id: 1, lesson_id: 3, payment_type: 'count' as const, amount: 1, initial_count: 10 }
  const form = paymentForm({ member: 5, payment_details: [{ ...pass, remaining_count: 7 }] })
  form.items[0]!.initial_count = '2'
  expect(paymentProblem(form)?.text).toBe('3회보다 적으면 잔여횟수가 모자랍니다.')
  form.items[0]!.initial_count = '3'
  expect(paymentProblem(form)).toBeUndefined()
})

it('marks all items that share a lesson', () => {
  const [one, two, other] = [item(), item(), item({ lesson_id: '' })]
  expect(repeatedLessons(payment([one, other, two, item({ lesson_id: '' })]))).toEqual(
    new Set([one.key, two.key]),
  )
})
