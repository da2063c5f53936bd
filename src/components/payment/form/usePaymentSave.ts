import { computed, onScopeDispose, reactive, ref } from 'vue'
import { changePayment, createPayment, readPayment, type Payment, type PaymentRecord } from '@/api/payments'
import { createRecordEdits } from '@/composables/recordEdits'
import { useWrite } from '@/composables/useWrite'
import { cancelUnless } from '@/core/errors'
import { useNotifications } from '@/core/overlay/notifications'
import { sameValue } from '@/utils/sameValue'
import { readStored, writeStored } from '@/utils/storedText'
import { paymentForm, paymentValues, storedPayment } from './paymentForm'
import type { PaymentEditor } from './usePaymentForm'
import { usePaymentQuestions } from './usePaymentQuestions'

export const UNCLEAR_SAVE =
  '저장 결과를 확인하지 못했습니다. 중복 등록하지 않도록 수납 내역을 먼저 확인해 주세요.'
const FAILED = '저장하지 못했습니다. 입력한 내용은 유지됩니다. 다시 시도해 주세요.'
const session = () => sessionStorage

/** Parts of a payment that are merged separately: day, method, memo, and the payment for each lesson. */
type PaymentEdits = Record<string, unknown>
const LESSON = 'lesson '
const LABELS: Record<string, string> = {
  actual_payment_date: '납부일',
  payment_method: '납부 방법',
  memo: '메모',
}
/** Returns a payment's values by name, with one for each lesson. Those only in `before` are null: they were removed. */
const fieldsOf = ({ lesson_items, member: _member, ...payment }: Payment, before: PaymentEdits = {}) =>
  ({
    ...Object.fromEntries(
      Object.keys(before)
        .filter((field) => field.startsWith(LESSON))
        .map((field) => [field, null]),
    ),
    ...payment,
    ...Object.fromEntries(lesson_items.map((item) => [LESSON + item.lesson_id, item])),
  }) as PaymentEdits

/** Returns the payment to send. Unedited values stay as stored, including those without a field in the form. */
function wholePayment({ member }: Payment, merged: PaymentEdits, record: PaymentRecord): Payment {
  const values = Object.entries(withStored(merged, valuesOf(record), fieldsOf(storedPayment(record))))
  const isItem = ([field]: unknown[]) => String(field).startsWith(LESSON)
  return {
    member,
    ...Object.fromEntries(values.filter((entry) => !isItem(entry))),
    lesson_items: values.filter((entry) => isItem(entry) && entry[1]).map(([, item]) => item),
  } as Payment
}

/**
 * Replaces unedited values, which are the same in `present`, by the stored ones. The payment for a lesson is compared field by
 * field, unless its type was changed.
 */
function withStored(values: PaymentEdits, present: PaymentEdits, stored: PaymentEdits): PaymentEdits {
  const kept = Object.entries(values).map(([field, value]) => {
    const [item, before] = [value, present[field]] as (PaymentEdits | null | undefined)[]
    if (sameValue(value, before)) return [field, stored[field]]
    const isEditedItem = item?.payment_type && item.payment_type === before?.payment_type
    return [field, isEditedItem ? withStored(item, before!, stored[field] as PaymentEdits) : value]
  })
  return Object.fromEntries(kept)
}
const valuesOf = (record: PaymentRecord) => fieldsOf(paymentValues(paymentForm(record)))

/**
 * Records or edits a payment. The server would record a repeated request as a second payment, so none is sent after an
 * unclear result. A page that was reloaded meanwhile still shows the warning.
 */
export function usePaymentSave(editor: PaymentEditor) {
  const { center, id } = editor
  const notify = useNotifications()
  const write = useWrite(FAILED, { uncertain: UNCLEAR_SAVE })
  const { isMeant } = usePaymentQuestions(editor)
  const edits = createRecordEdits<PaymentEdits>(FAILED, labelOf)
  /** Set once a new payment is recorded. */
  const recordId = ref<number>()
  const pendingKey = `payment-saving:${center}`
  const wasInterrupted = id === undefined && readStored(pendingKey, session) !== null
  onScopeDispose(() => writeStored(pendingKey, null, session))

  return reactive({
    busy: write.busy,
    error: write.error,
    /** The payment may have been recorded. */
    isUnclear: computed(isUnclear),
    recordId,
    wasInterrupted,
    save,
  })

  function isUnclear() {
    return write.problem.value === 'uncertain'
  }

  /** Returns whether the payment was saved. */
  async function save() {
    if (recordId.value !== undefined || isUnclear() || write.busy.value) return false
    const isSaved = await (id === undefined
      ? write.run(create, done)
      : write.run(
          () => change(id),
          () => notify.success('수정 완료'),
        ))
    if (!isUnclear()) writeStored(pendingKey, null, session)
    return isSaved
  }

  function done(key: number) {
    recordId.value = key
    notify.success('등록 완료')
  }

  async function create() {
    cancelUnless(await isMeant())
    writeStored(pendingKey, '1', session)
    const { id: key } = (await createPayment(center, editor.payment())) ?? {}
    if (key === undefined) throw new Error('A payment without a key')
    return key
  }

  async function change(key: string) {
    cancelUnless(await isMeant())
    const before = valuesOf(editor.start.data!.record!)
    const payment = editor.payment()
    const record = readPayment(center, key)
    const merged = await edits.mergeWhole(record.then(valuesOf), fieldsOf(payment, before), before)
    return changePayment(center, key, wholePayment(payment, merged, await record))
  }

  function labelOf(field: string) {
    const lesson = editor.lessons.find(({ value }) => LESSON + value === field)
    return lesson?.label ?? LABELS[field]
  }
}
