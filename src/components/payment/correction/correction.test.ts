import { expect, it } from 'vitest'
import type { PaymentItem, PaymentType } from '@/api/payments'
import {
  changeChannel,
  correctionForm,
  correctionProblem,
  correctionValues,
  type CorrectionForm,
} from './correction'

const period = { applied_start_date: '2026-03-01', next_payment_date: '2026-04-01' }
it.each<[PaymentType, Partial<CorrectionForm>, string | undefined]>([
  ['period', { ...period, amount: null }, undefined],
  ['period', { next_payment_date: '2026-04-01' }, '적용 시작일이 필요합니다.'],
  [
    'period',
    { ...period, next_payment_date: '2026-02-01' },
    '다음 납부일은 적용 시작일보다 빠를 수 없습니다.',
  ],
  ['period', { ...period, next_payment_date: '' }, '다음 납부일이 필요합니다.'],
  ['count', { initial_count: ' ' }, '등록 횟수를 확인해 주세요.'],
  ['count', { initial_count: '0' }, undefined],
  ['one_time', { alert_type: 'none', alert_before_days: '31' }, undefined],
  [
    'one_time',
    { alert_type: 'sms', alert_before_days: '31' },
    '알림 기준(일)은 1~30일만 설정할 수 있습니다.',
  ],
  [
    'one_time',
    { alert_type: 'sms', alert_before_days: '사흘' },
    '알림 기준(일)은 1~30일만 설정할 수 있습니다.',
  ],
  ['one_time', { alert_type: 'sms', alert_before_days: '' }, undefined],
])('%s with %o: %s', (type, changes, text) =>
  expect(correctionProblem({ ...correctionForm(), ...changes }, type)?.text).toBe(text),
)

it.each([
  // Visits bought, visits left, corrected number of visits, error.
  [10, 7, '3', undefined],
  [10, 7, '2', '3회보다 적으면 잔여횟수가 모자랍니다.'],
  [10, 7, '', '등록 횟수를 확인해 주세요.'],
  // Two of the visits are from an earlier pass.
  [10, 12, '0', undefined],
  [10, undefined, '0', undefined],
])('corrects %s visits with %s left to %j: %s', (initial_count, remaining_count, corrected, text) => {
  const item = { initial_count, remaining_count }
  const form = { ...correctionForm(item), initial_count: corrected }
  expect(correctionProblem(form, 'count', item)?.text).toBe(text)
})

it.each<[Partial<PaymentItem>, Partial<CorrectionForm>, object]>([
  // Values from the server, edits, values sent.
  [{}, {}, { applied_start_date: null, next_payment_date: null }],
  [{}, { amount: 90_000 }, { amount: 90_000 }],
  [{ amount: null }, {}, { amount: undefined }],
  [{ amount: 150_000 }, { amount: null }, { amount: 0 }],
  [{ memo: 'VIP**' }, {}, { memo: 'VIP**' }],
  [{}, {}, { memo: undefined }],
  [{}, { memo: '형제 할인' }, { memo: '형제 할인' }],
  [{ alert_before_days: 5 }, {}, { alert_before_days: 5, alert_type: undefined }],
  [{ initial_count: 10 }, {}, { initial_count: 10, count_validity_date: undefined }],
])('of %o corrected by %o, sends %o', (item, edits, sent) =>
  expect(correctionValues({ ...correctionForm(item), ...edits }, 'count', item, false)).toMatchObject(sent),
)

it('sends values missing in the record as empty ones if the user may see everything', () => {
  const sent = correctionValues(correctionForm({ amount: 45_000 }), 'period', { amount: 45_000 }, true)
  expect(sent).toMatchObject({ amount: 45_000, memo: '', next_payment_date: null, alert_type: 'none' })
})

it('leaves no edit behind after a wrong click on a channel', () => {
  const form = correctionForm()
  changeChannel(form, 'sms')
  expect(form.alert_before_days).toBe('3')
  changeChannel(form, 'none')
  expect(form).toEqual(correctionForm())
})

it('sends nothing that the type or the channel does not use', () => {
  const item: Partial<PaymentItem> = {
    amount: 90_000,
    memo: '',
    initial_count: 10,
    count_validity_date: '2026-09-01T00:00',
    alert_type: 'sms',
    alert_before_days: 5,
    alert_when_remaining_count: 2,
  }
  const form = correctionForm(item)
  expect(correctionValues({ ...form, alert_when_remaining_count: '둘' }, 'count', item, false)).toEqual({
    amount: 90_000,
    memo: '',
    initial_count: 10,
    count_validity_date: '2026-09-01',
    applied_start_date: null,
    next_payment_date: null,
    alert_before_days: 5,
    alert_when_remaining_count: null,
    alert_type: 'sms',
  })
  changeChannel(form, 'none')
  expect(correctionValues(form, 'count', item, false)).toMatchObject({
    alert_before_days: null,
    alert_type: 'none',
  })
  changeChannel(form, 'push')
  expect(correctionValues(form, 'one_time', item, false)).toMatchObject({
    initial_count: null,
    alert_before_days: 5,
  })
})
