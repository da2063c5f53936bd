import {
  paymentMethodCode,
  paymentMethodLabel,
  suggestNextPaymentDate,
  type Payment,
  type PaymentAlertType,
  type PaymentItem,
  type PaymentItemValues,
  type PaymentRecord,
  type PaymentType,
} from '@/api/payments'
import { dayOf, todayInSeoul } from '@/utils/dates'
import { createRequestId } from '@/utils/requestIdentity'
import { parseWonAmount } from '@/utils/won'

/** A number as it stands in its field; empty without one. */
type Entered = string

/** The input of one lesson's payment. Empty dates and lessons are empty texts. */
export interface PaymentItemForm {
  /** Tells the items apart, whatever is chosen in them. */
  key: string
  lesson_id: string
  payment_type: PaymentType
  amount: number | null
  applied_start_date: string
  /** The start that the form has suggested: only such a one follows what turns out to be paid. */
  begin: string
  next_payment_date: string
  /** What the start suggested for the next payment: only a date that still equals it follows the start. */
  suggested: string
  initial_count: Entered
  count_validity_date: string
  /** Year, month or day is still missing: what was chosen would be lost. */
  isValidityIncomplete: boolean
  alert_when_remaining_count: Entered
  final_remaining_count: Entered
  adjust_reason: string
  alert_type: PaymentAlertType
  alert_before_days: Entered
}
export interface PaymentForm {
  member: string
  date: string
  /** As it is shown: a label, or what somebody typed. */
  method: string
  memo: string
  items: PaymentItemForm[]
}

export const blankPayment = (): PaymentForm => ({ member: '', date: '', method: '', memo: '', items: [] })

export const blankItem = (): PaymentItemForm =>
  settleItem({
    key: createRequestId(),
    lesson_id: '',
    payment_type: 'period',
    amount: 0,
    applied_start_date: '',
    begin: todayInSeoul(),
    next_payment_date: '',
    suggested: '',
    initial_count: '',
    count_validity_date: '',
    isValidityIncomplete: false,
    alert_when_remaining_count: '',
    final_remaining_count: '',
    adjust_reason: '',
    alert_type: 'none',
    alert_before_days: '',
  })

const USUAL_DAYS = '3'
const isBlank = (value: Entered) => !value.trim()
const isCountOrBlank = (value: Entered) => isBlank(value) || /^\d+$/.test(value.trim())

/** After a change of kind or channel: clears what no longer means anything and fills in what usually follows. */
export function settleItem(item: PaymentItemForm): PaymentItemForm {
  const isReminded = item.payment_type !== 'one_time' && item.alert_type !== 'none'
  if (!isReminded) item.alert_before_days = ''
  else if (isBlank(item.alert_before_days)) item.alert_before_days = USUAL_DAYS
  if (item.payment_type !== 'count')
    Object.assign(item, {
      initial_count: '',
      count_validity_date: '',
      isValidityIncomplete: false,
      alert_when_remaining_count: '',
      final_remaining_count: '',
      adjust_reason: '',
    })
  if (item.payment_type !== 'period') {
    item.applied_start_date = item.next_payment_date = item.suggested = ''
    return item
  }
  item.applied_start_date ||= item.begin
  return followStart(item)
}

/** A new term begins where the one that is paid for ends, unless somebody has set another start. */
export function followPaid(item: PaymentItemForm, unpaidFrom: string) {
  const begin = unpaidFrom > todayInSeoul() ? unpaidFrom : todayInSeoul()
  const isSuggested = !item.applied_start_date || item.applied_start_date === item.begin
  item.begin = begin
  if (item.payment_type !== 'period' || !isSuggested) return
  item.applied_start_date = begin
  followStart(item)
}

/** The next payment follows the start until somebody sets it by hand. */
export function followStart(item: PaymentItemForm): PaymentItemForm {
  const suggestion = suggestNextPaymentDate(item.applied_start_date)
  if (!item.next_payment_date || item.next_payment_date === item.suggested)
    item.next_payment_date = suggestion
  item.suggested = suggestion
  return item
}

/** The input as a stored payment fills it. */
export function paymentForm(record: PaymentRecord): PaymentForm {
  const { member, payment_method, actual_payment_date, memo, payment_details } = record
  return {
    member: String(member ?? ''),
    date: dayOf(actual_payment_date),
    method: payment_method ? paymentMethodLabel(payment_method) : '',
    memo: memo ?? '',
    items: payment_details.length ? payment_details.map(itemForm) : [blankItem()],
  }
}

function itemForm(item: PaymentItem): PaymentItemForm {
  const start = dayOf(item.applied_start_date)
  return settleItem({
    key: createRequestId(),
    lesson_id: String(item.lesson_id ?? ''),
    payment_type: item.payment_type || 'period',
    amount: parseWonAmount(item.amount),
    applied_start_date: start,
    begin: start || todayInSeoul(),
    next_payment_date: dayOf(item.next_payment_date),
    suggested: suggestNextPaymentDate(start),
    initial_count: String(item.initial_count ?? ''),
    count_validity_date: dayOf(item.count_validity_date),
    isValidityIncomplete: false,
    alert_when_remaining_count: String(item.alert_when_remaining_count ?? ''),
    final_remaining_count: String(item.final_remaining_count ?? ''),
    adjust_reason: item.adjust_reason ?? '',
    alert_type: item.alert_type || 'none',
    alert_before_days: String(item.alert_before_days ?? ''),
  })
}

const numberOrNull = (value: Entered) => (isBlank(value) ? null : Number(value))

/** The payment as it is sent. */
export const paymentValues = (form: PaymentForm): Payment => ({
  member: form.member,
  payment_method: paymentMethodCode(form.method),
  actual_payment_date: form.date || null,
  memo: form.memo || null,
  lesson_items: form.items.map(itemValues),
})

function itemValues(item: PaymentItemForm): PaymentItemValues {
  const isPeriod = item.payment_type === 'period'
  const isCount = item.payment_type === 'count'
  const isReminded = item.payment_type !== 'one_time' && item.alert_type !== 'none'
  return {
    lesson_id: Number(item.lesson_id),
    payment_type: item.payment_type,
    amount: parseWonAmount(item.amount),
    applied_start_date: (isPeriod && item.applied_start_date) || null,
    next_payment_date: (isPeriod && item.next_payment_date) || null,
    initial_count: isCount ? Number(item.initial_count) : null,
    count_validity_date: (isCount && item.count_validity_date) || null,
    alert_when_remaining_count: isCount ? numberOrNull(item.alert_when_remaining_count) : null,
    final_remaining_count: isCount ? numberOrNull(item.final_remaining_count) : null,
    adjust_reason: (isCount && item.adjust_reason) || null,
    alert_type: item.alert_type,
    alert_before_days: isReminded ? numberOrNull(item.alert_before_days) : null,
  }
}

/** Keys of the items whose lesson stands in another item, too. */
export function repeatedLessons({ items }: PaymentForm) {
  const hasTwin = ({ lesson_id, key }: PaymentItemForm) =>
    items.some((other) => other.key !== key && other.lesson_id === lesson_id)
  return new Set(items.filter((item) => item.lesson_id && hasTwin(item)).map(({ key }) => key))
}

/** Why a payment can't be saved. Without a field it is about the whole. */
export interface PaymentProblem {
  text: string
  field?: 'date' | 'member' | keyof PaymentItemForm
  /** The key of its item. */
  item?: string
}
export const REPEATED_LESSON = '같은 수업은 중복으로 추가할 수 없습니다.'

/** The first one, in the order of the form. */
export function paymentProblem(form: PaymentForm): PaymentProblem | undefined {
  if (!form.date) return { field: 'date', text: '납부일을 입력해 주세요.' }
  if (!form.member) return { field: 'member', text: '회원을 선택해 주세요.' }
  if (!form.items.length) return { text: '수업별 납부 항목을 추가해 주세요.' }
  const [repeated] = repeatedLessons(form)
  if (repeated) return { field: 'lesson_id', item: repeated, text: REPEATED_LESSON }
  for (const item of form.items) {
    const problem = itemProblem(item)
    if (problem) return { ...problem, item: item.key }
  }
  return undefined
}

function itemProblem(item: PaymentItemForm): PaymentProblem | undefined {
  const { payment_type, applied_start_date: start, next_payment_date: next, initial_count: count } = item
  if (!item.lesson_id) return { field: 'lesson_id', text: '수업을 선택해 주세요.' }
  if (item.amount === null || item.amount < 0) return { field: 'amount', text: '금액을 확인해 주세요.' }
  if (payment_type === 'period') {
    if (!start) return { field: 'applied_start_date', text: '적용 시작일을 입력해 주세요.' }
    if (next && next < start)
      return { field: 'next_payment_date', text: '다음 납부일은 적용 시작일보다 빠를 수 없습니다.' }
    if (!next) return { field: 'next_payment_date', text: '다음 납부일을 입력해 주세요.' }
  }
  if (payment_type === 'count') {
    if (isBlank(count) || !(Number(count) >= 0) || !Number.isInteger(Number(count)))
      return { field: 'initial_count', text: '등록 횟수를 확인해 주세요.' }
    if (item.isValidityIncomplete)
      return { field: 'count_validity_date', text: '연도, 월, 일을 모두 선택해 주세요.' }
    if (![item.alert_when_remaining_count, item.final_remaining_count].every(isCountOrBlank))
      return { text: '횟수는 0 이상의 정수로 입력해 주세요.' }
    if (!isBlank(item.final_remaining_count) && !item.adjust_reason.trim())
      return { text: '보정 사유를 입력해 주세요.' }
  }
  return undefined
}
