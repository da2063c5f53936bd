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
import { dayOf } from '@/utils/dates'
import { editedFields, mergeEdits } from '@/utils/edits'
import { createRequestId } from '@/utils/requestIdentity'
import { parseWonAmount } from '@/utils/won'
import { paidTime, tooFewVisits, usedVisits } from '../paidTime'
import { reminderDays } from '../reminderDays'

/** A number as typed in its field; empty if missing. */
type Entered = string

/** The input for one lesson's payment. `shownItem` suggests a missing type or date; an empty string means none. */
export interface PaymentItemForm {
  /** Identifies the item, whatever is chosen in it. */
  key: string
  lesson_id: string
  payment_type?: PaymentType
  amount: number | null
  applied_start_date?: string
  next_payment_date?: string
  initial_count: Entered
  count_validity_date: string
  /** Year, month or day is missing: saving would lose the chosen parts. */
  isValidityIncomplete: boolean
  alert_when_remaining_count: Entered
  alert_type: PaymentAlertType
  alert_before_days: Entered
  /** The recorded values. Fields that are empty there are required only after an edit. */
  recorded?: Omit<PaymentItemForm, 'recorded'>
  /** Visits of a stored payment that are already used: it can't be changed to fewer. */
  used?: number
}
export interface PaymentForm {
  member: string
  /** Today if missing. */
  date?: string
  /** The record has no payment day and needs none. */
  isUndated?: boolean
  /** The label of a known method, or typed text. */
  method: string
  memo: string
  items: PaymentItemForm[]
}

export const blankPayment = (): PaymentForm => ({ member: '', method: '', memo: '', items: [] })

export const blankItem = (): PaymentItemForm => ({
  key: createRequestId(),
  lesson_id: '',
  amount: 0,
  initial_count: '',
  count_validity_date: '',
  isValidityIncomplete: false,
  alert_when_remaining_count: '',
  alert_type: 'none',
  alert_before_days: '',
})

const isBlank = (value: Entered) => !value.trim()
const isCountOrBlank = (value: Entered) => isBlank(value) || /^\d+$/.test(value.trim())

/**
 * Applies changes and fills in the usual values. What the new type or channel doesn't use isn't sent, but stays: the click may be a
 * mistake.
 */
export function changeItem(item: PaymentItemForm, changes: Partial<PaymentItemForm>) {
  Object.assign(item, changes)
  const isDated = item.applied_start_date || item.next_payment_date
  if (changes.lesson_id || (changes.payment_type && !isDated)) forgetTerm(item)
  const isReminded = item.payment_type !== 'one_time' && item.alert_type !== 'none'
  item.alert_before_days = reminderDays(item.alert_before_days, isReminded)
  if (changes.payment_type && changes.payment_type !== 'count') item.isValidityIncomplete = false
  return item
}

/** Whether an item of a stored payment still has its lesson and type, and so keeps its own dates. */
export const isForSameTerm = ({ recorded, lesson_id, payment_type }: PaymentItemForm) =>
  recorded?.lesson_id === lesson_id && recorded.payment_type === payment_type

/** Resets dates that were set for another member, lesson or type of payment. */
export function forgetTerm(item: PaymentItemForm) {
  const recorded = isForSameTerm(item) ? item.recorded : undefined
  item.applied_start_date = recorded?.applied_start_date
  item.next_payment_date = recorded?.next_payment_date
}

/** Sets the start. The next payment day moves with it, unless the user has set another one. */
export function setStart(item: PaymentItemForm, start: string) {
  if (item.next_payment_date === suggestNextPaymentDate(item.applied_start_date ?? ''))
    item.next_payment_date = undefined
  item.applied_start_date = start
}

export type ShownItem = ReturnType<typeof shownItem>
/**
 * Returns an item as the screen shows it. A kind or date that nobody has set follows from the member's earlier `payments` and the day of
 * this one. No date is suggested until they are loaded.
 */
export function shownItem(
  item: PaymentItemForm,
  payments: PaymentItem[] | undefined,
  when?: { day: string; today: string; id?: string },
) {
  const start = payments ? item.applied_start_date : (item.applied_start_date ?? '')
  const paid = paidTime(payments ?? [], { ...item, applied_start_date: start }, when)
  const isPeriod = paid.kind === 'period'
  return {
    ...item,
    payment_type: paid.kind,
    applied_start_date: isPeriod ? paid.start : '',
    next_payment_date: isPeriod ? paid.next : '',
    paid,
  }
}

/** Returns the form for a stored payment. */
export function paymentForm(record: PaymentRecord): PaymentForm {
  const { member, payment_method, actual_payment_date, memo, payment_details } = record
  return {
    member: String(member ?? ''),
    date: dayOf(actual_payment_date),
    isUndated: !actual_payment_date,
    method: payment_method ? paymentMethodLabel(payment_method) : '',
    memo: memo ?? '',
    items: payment_details.length ? payment_details.map(itemForm) : [blankItem()],
  }
}

const TERM_FIELDS = {
  period: ['applied_start_date', 'next_payment_date'],
  count: ['initial_count'],
  one_time: [],
} as const
const isAsRecorded = ({ recorded, payment_type = 'period', ...item }: PaymentItemForm) =>
  recorded?.payment_type === payment_type &&
  TERM_FIELDS[payment_type].every((field) => (item[field] ?? '') === recorded[field])

function itemForm(item: PaymentItem): PaymentItemForm {
  const recorded: PaymentItemForm = {
    key: createRequestId(),
    lesson_id: String(item.lesson_id ?? ''),
    payment_type: item.payment_type || 'period',
    amount: item.amount == null ? null : parseWonAmount(item.amount),
    applied_start_date: dayOf(item.applied_start_date),
    next_payment_date: dayOf(item.next_payment_date),
    initial_count: String(item.initial_count ?? ''),
    count_validity_date: dayOf(item.count_validity_date),
    isValidityIncomplete: false,
    alert_when_remaining_count: String(item.alert_when_remaining_count ?? ''),
    alert_type: item.alert_type || 'none',
    alert_before_days: String(item.alert_before_days ?? ''),
    used: usedVisits(item),
  }
  return { ...recorded, recorded }
}

/** The fields that an item doesn't use. They must be sent as null, also if the stored item lacks them. */
const unusedFields = ({ payment_type, alert_type }: Pick<PaymentItem, 'payment_type' | 'alert_type'>) => ({
  ...(payment_type !== 'period' && { applied_start_date: null, next_payment_date: null }),
  ...(payment_type !== 'count' && {
    initial_count: null,
    count_validity_date: null,
    alert_when_remaining_count: null,
  }),
  ...((payment_type === 'one_time' || alert_type === 'none') && { alert_before_days: null }),
})

/** Other fields that a record lacks are hidden from this user. They stay undefined, so that a save leaves them out. */
const stored = <Value>(value?: Value | null, empty: Value | null = null) =>
  (value === '' || value === null ? empty : value) as Value | null
const storedDay = (day?: string | null) => stored(day && dayOf(day))
/** Converts a stored payment to the format in which it is sent. */
export const storedPayment = (record: PaymentRecord): Payment => ({
  member: String(record.member),
  payment_method: stored(record.payment_method),
  actual_payment_date: storedDay(record.actual_payment_date),
  memo: stored(record.memo),
  lesson_items: record.payment_details.map(storedItem),
})
function storedItem(recorded: PaymentItem): PaymentItemValues {
  const item = { ...unusedFields(recorded), ...recorded }
  return {
    lesson_id: Number(item.lesson_id),
    payment_type: item.payment_type || 'period',
    amount: stored(item.amount) ?? undefined,
    applied_start_date: storedDay(item.applied_start_date),
    next_payment_date: storedDay(item.next_payment_date),
    initial_count: stored(item.initial_count),
    count_validity_date: storedDay(item.count_validity_date),
    alert_when_remaining_count: stored(item.alert_when_remaining_count),
    ...NO_CORRECTION,
    alert_type: stored(item.alert_type, 'none')!,
    alert_before_days: stored(item.alert_before_days),
  }
}
/** Fields that only a manual correction sets. Never send the number that the server returned: it would count as a correction. */
const NO_CORRECTION = { final_remaining_count: null, adjust_reason: null }

const numberOrNull = (value: Entered) => (isBlank(value) ? null : Number(value))

/** Converts the form to the payment that is sent. */
export const paymentValues = (form: PaymentForm): Payment => ({
  member: form.member,
  payment_method: paymentMethodCode(form.method),
  actual_payment_date: form.date || null,
  memo: form.memo || null,
  lesson_items: form.items.map(itemValues),
})

const itemValues = ({ payment_type = 'period', ...item }: PaymentItemForm): PaymentItemValues => ({
  lesson_id: Number(item.lesson_id),
  payment_type,
  amount: item.amount ?? undefined,
  applied_start_date: item.applied_start_date || null,
  next_payment_date: item.next_payment_date || null,
  initial_count: numberOrNull(item.initial_count),
  count_validity_date: item.count_validity_date || null,
  alert_when_remaining_count: numberOrNull(item.alert_when_remaining_count),
  ...NO_CORRECTION,
  alert_type: item.alert_type,
  alert_before_days: numberOrNull(item.alert_before_days),
  ...unusedFields({ payment_type, ...item }),
})

/** Returns a stored payment with the form's edits. All else stays as stored: the form shows hidden values as empty. */
export function editedPayment(record: PaymentRecord, form: PaymentForm): Payment {
  const payment = paymentValues(form)
  const edited = editedFields(payment, paymentValues(paymentForm(record)))
  const lesson_items = payment.lesson_items.map((item) => editedItem(item, record.payment_details))
  return { ...mergeEdits(storedPayment(record), payment, edited), lesson_items }
}
/** An item whose lesson or type was changed is a new one. */
function editedItem(item: PaymentItemValues, recorded: PaymentItem[]) {
  const before = recorded.find(
    ({ lesson_id, payment_type }) =>
      Number(lesson_id) === item.lesson_id && (payment_type || 'period') === item.payment_type,
  )
  if (!before) return item
  const edited = mergeEdits(storedItem(before), item, editedFields(item, itemValues(itemForm(before))))
  // A one-time payment can have days for its reminder, which the form doesn't show.
  return edited.alert_type === 'none' ? { ...edited, alert_before_days: null } : edited
}

/** Returns the keys of items that share their lesson with another item. */
export function repeatedLessons({ items }: PaymentForm) {
  const hasTwin = ({ lesson_id, key }: PaymentItemForm) =>
    items.some((other) => other.key !== key && other.lesson_id === lesson_id)
  return new Set(items.filter((item) => item.lesson_id && hasTwin(item)).map(({ key }) => key))
}

/** A reason why a payment can't be saved. Without `field` it concerns the whole payment. */
export interface PaymentProblem {
  text: string
  field?: 'date' | 'member' | keyof PaymentItemForm
  /** Key of the affected item. */
  item?: string
}
export const REPEATED_LESSON = '같은 수업은 중복으로 추가할 수 없습니다.'

/** Returns the first problem, in the order of the form. */
export function paymentProblem(form: PaymentForm): PaymentProblem | undefined {
  if (!form.date && !form.isUndated) return { field: 'date', text: '납부일을 입력해 주세요.' }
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
  const isUntold = item.recorded?.amount === null
  if ((item.amount ?? (isUntold ? 0 : -1)) < 0) return { field: 'amount', text: '금액을 확인해 주세요.' }
  const isAsked = !isAsRecorded(item)
  if (payment_type === 'period' && isAsked) {
    if (!start) return { field: 'applied_start_date', text: '적용 시작일을 입력해 주세요.' }
    if (next && next < start)
      return { field: 'next_payment_date', text: '다음 납부일은 적용 시작일보다 빠를 수 없습니다.' }
    if (!next) return { field: 'next_payment_date', text: '다음 납부일을 입력해 주세요.' }
  }
  if (payment_type === 'count') {
    if (isAsked && (isBlank(count) || !(Number(count) >= 0) || !Number.isInteger(Number(count))))
      return { field: 'initial_count', text: '등록 횟수를 확인해 주세요.' }
    if (isAsked && Number(count) < (item.used ?? 0))
      return { field: 'initial_count', text: tooFewVisits(item.used!) }
    if (item.isValidityIncomplete)
      return { field: 'count_validity_date', text: '연도, 월, 일을 모두 선택해 주세요.' }
    if (!isCountOrBlank(item.alert_when_remaining_count))
      return { text: '횟수는 0 이상의 정수로 입력해 주세요.' }
  }
  return undefined
}
