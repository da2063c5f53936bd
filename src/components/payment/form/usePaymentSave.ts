import { computed, onScopeDispose, reactive, ref } from 'vue'
import {
  changePayment,
  createPayment,
  readPayment,
  type Payment,
  type PaymentItemValues,
} from '@/api/payments'
import { createRecordEdits } from '@/composables/recordEdits'
import { useWrite } from '@/composables/useWrite'
import { cancelUnless } from '@/core/errors'
import { useNotifications } from '@/core/overlay/notifications'
import { readStored, writeStored } from '@/utils/storedText'
import { editedPayment, storedPayment } from './paymentForm'
import type { PaymentEditor } from './usePaymentForm'
import { usePaymentQuestions } from './usePaymentQuestions'

export const UNCLEAR_SAVE =
  '저장 결과를 확인하지 못했습니다. 중복 등록하지 않도록 수납 내역을 먼저 확인해 주세요.'
const FAILED = '저장하지 못했습니다. 입력한 내용은 유지됩니다. 다시 시도해 주세요.'
const session = () => sessionStorage

/** A payment with a field for each lesson, so that each lesson is merged by itself. */
type PaymentFields = Omit<Payment, 'lesson_items'> & Record<`lesson ${string}`, PaymentItemValues | undefined>
const LABELS: Partial<Record<keyof PaymentFields, string>> = {
  actual_payment_date: '납부일',
  payment_method: '납부 방법',
  memo: '메모',
}

/** Lessons that only `before` has were removed: their fields are undefined. */
const fieldsOf = ({ lesson_items, ...payment }: Payment, before = lesson_items): PaymentFields => ({
  ...Object.fromEntries(before.map(({ lesson_id }) => [`lesson ${lesson_id}`, undefined])),
  ...payment,
  ...Object.fromEntries(lesson_items.map((item) => [`lesson ${item.lesson_id}`, item])),
})
function paymentOf({ member, payment_method, actual_payment_date, memo, ...items }: PaymentFields): Payment {
  const lesson_items = Object.values(items).filter((item) => item !== undefined)
  return { member, payment_method, actual_payment_date, memo, lesson_items }
}

/**
 * Records or edits a payment. The server would record a repeated request as a second payment, so none is sent after an
 * unclear result. A page that was reloaded meanwhile still shows the warning.
 */
export function usePaymentSave(editor: PaymentEditor) {
  const { center, id } = editor
  const notify = useNotifications()
  const write = useWrite(FAILED, { uncertain: UNCLEAR_SAVE })
  const { isMeant } = usePaymentQuestions(editor)
  const edits = createRecordEdits<PaymentFields>(FAILED, labelOf)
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
    const record = editor.start.data!.record!
    const before = storedPayment(record)
    const edited = editedPayment(record, editor.shown)
    const latest = readPayment(center, key).then((found) => fieldsOf(storedPayment(found)))
    const merged = await edits.mergeWhole(latest, fieldsOf(edited, before.lesson_items), fieldsOf(before))
    return changePayment(center, key, paymentOf(merged))
  }

  function labelOf(field: keyof PaymentFields) {
    const lesson = editor.lessons.find(({ value }) => `lesson ${value}` === field)
    return lesson?.label ?? LABELS[field]
  }
}
