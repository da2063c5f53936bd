import { dayOf } from '@/utils/dates'
import type { PaymentAlertType, PaymentItem, PaymentItemCorrection, PaymentType } from '@/api/payments'
import { parseWonAmount } from '@/utils/won'
import { tooFewVisits, usedVisits } from '../paidTime'
import { reminderDays } from '../reminderDays'

/** Fields that can be corrected, as entered in the form. */
export interface CorrectionForm {
  amount: number | null
  memo: string
  initial_count: string
  count_validity_date: string
  applied_start_date: string
  next_payment_date: string
  alert_before_days: string
  alert_when_remaining_count: string
  alert_type: PaymentAlertType
}

const typed = (value: unknown) => String(value ?? '')

export const correctionForm = (item: Partial<PaymentItem> = {}): CorrectionForm => ({
  amount: item.amount == null ? null : parseWonAmount(item.amount),
  memo: item.memo ?? '',
  initial_count: typed(item.initial_count),
  count_validity_date: dayOf(item.count_validity_date),
  applied_start_date: dayOf(item.applied_start_date),
  next_payment_date: dayOf(item.next_payment_date),
  alert_before_days: typed(item.alert_before_days),
  alert_when_remaining_count: typed(item.alert_when_remaining_count),
  alert_type: item.alert_type || 'none',
})

/** Changes the reminder channel. With "none" the days and visits aren't shown or sent, but stay: the click may be a mistake. */
export function changeChannel(form: CorrectionForm, channel: PaymentAlertType) {
  form.alert_type = channel
  form.alert_before_days = reminderDays(form.alert_before_days, channel !== 'none')
}

/** Returns null for a blank or invalid number. */
function numberIn(text: string) {
  const number = text.trim() ? Number(text) : NaN
  return Number.isFinite(number) ? number : null
}

/**
 * Returns the correction of `item` for the server. Values that the payment type doesn't use are null. Values that the
 * server hides from this user are left out until they are edited. `seesAll`: nothing is hidden, so missing values are empty.
 */
export function correctionValues(
  form: CorrectionForm,
  type: PaymentType,
  item: Partial<PaymentItem>,
  seesAll: boolean,
): Partial<PaymentItemCorrection> {
  const recorded = correctionForm(item)
  const isUntold = (field: keyof CorrectionForm) =>
    form[field] === recorded[field] &&
    ((field === 'amount' && item.amount == null) || (item[field] === undefined && !seesAll))
  const told = <Value>(field: keyof CorrectionForm, value: Value) => (isUntold(field) ? undefined : value)
  const [isCount, isPeriod] = [type === 'count', type === 'period']
  const isReminded = form.alert_type !== 'none' || isUntold('alert_type')
  return {
    amount: told('amount', form.amount ?? 0),
    memo: told('memo', form.memo),
    initial_count: isCount ? told('initial_count', numberIn(form.initial_count)) : null,
    count_validity_date: isCount ? told('count_validity_date', form.count_validity_date || null) : null,
    applied_start_date: isPeriod ? told('applied_start_date', form.applied_start_date || null) : null,
    next_payment_date: isPeriod ? told('next_payment_date', form.next_payment_date || null) : null,
    alert_before_days: isReminded ? told('alert_before_days', numberIn(form.alert_before_days)) : null,
    alert_when_remaining_count:
      isCount && isReminded
        ? told('alert_when_remaining_count', numberIn(form.alert_when_remaining_count))
        : null,
    alert_type: told('alert_type', form.alert_type),
  }
}

const TERM = ['applied_start_date', 'next_payment_date', 'initial_count'] as const
/**
 * Returns the first error that prevents saving, with its field. Dates and counts that the record lacks, as older ones
 * do, are required only after an edit.
 */
export function correctionProblem(
  form: CorrectionForm,
  type: PaymentType,
  item: Partial<PaymentItem> = {},
): { field: keyof CorrectionForm; text: string } | undefined {
  const { applied_start_date: start, next_payment_date: next, initial_count: count } = form
  if ((form.amount ?? 0) < 0) return { field: 'amount', text: '금액을 확인해 주세요.' }
  const recorded = correctionForm(item)
  const isAsked = TERM.some((field) => form[field] !== recorded[field])
  if (type === 'period' && isAsked) {
    if (!start) return { field: 'applied_start_date', text: '적용 시작일이 필요합니다.' }
    if (next && next < start)
      return { field: 'next_payment_date', text: '다음 납부일은 적용 시작일보다 빠를 수 없습니다.' }
    if (!next) return { field: 'next_payment_date', text: '다음 납부일이 필요합니다.' }
  }
  if (type === 'count' && isAsked && (numberIn(count) ?? -1) < 0)
    return { field: 'initial_count', text: '등록 횟수를 확인해 주세요.' }
  if (type === 'count' && isAsked && Number(count) < usedVisits(item))
    return { field: 'initial_count', text: tooFewVisits(usedVisits(item)) }
  if (form.alert_type === 'none') return undefined
  if (!/^\d*$/.test(form.alert_when_remaining_count.trim()))
    return { field: 'alert_when_remaining_count', text: '알림 기준 횟수를 확인해 주세요.' }
  const days = Number(form.alert_before_days)
  if (form.alert_before_days.trim() && !(days >= 1 && days <= 30))
    return { field: 'alert_before_days', text: '알림 기준(일)은 1~30일만 설정할 수 있습니다.' }
  return undefined
}
