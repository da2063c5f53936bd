import { computed, onScopeDispose, reactive, ref } from 'vue'
import { changePayment, createPayment, readPayment, type Payment, type PaymentRecord } from '@/api/payments'
import { createRecordEdits } from '@/composables/recordEdits'
import { useWrite } from '@/composables/useWrite'
import { useNotifications } from '@/core/overlay/notifications'
import { readStored, writeStored } from '@/utils/storedText'
import { paymentForm, paymentValues } from './paymentForm'
import type { PaymentEditor } from './usePaymentForm'

export const UNCLEAR_SAVE =
  '저장 결과를 확인하지 못했습니다. 중복 등록하지 않도록 수납 내역을 먼저 확인해 주세요.'
const FAILED = '저장하지 못했습니다. 입력한 내용은 유지됩니다. 다시 시도해 주세요.'
const session = () => sessionStorage
const valuesOf = (record: PaymentRecord) => paymentValues(paymentForm(record))

/**
 * Records a payment, or changes one. The server would record it again with a second request: without a clear answer there
 * is none, and a page that was loaded anew meanwhile still says so.
 */
export function usePaymentSave(editor: PaymentEditor) {
  const { center, id } = editor
  const notify = useNotifications()
  const write = useWrite(FAILED, { uncertain: UNCLEAR_SAVE })
  const edits = createRecordEdits<Payment>(FAILED, {
    actual_payment_date: '납부일',
    lesson_items: '수업별 납부 항목',
  })
  /** Of a new payment, once it is recorded. */
  const recordId = ref<number>()
  const pendingKey = `payment-saving:${center}`
  const wasInterrupted = id === undefined && readStored(pendingKey, session) !== null
  onScopeDispose(() => writeStored(pendingKey, null, session))

  return reactive({
    busy: write.busy,
    error: write.error,
    /** Nobody knows whether the payment is recorded. */
    isUnclear: computed(isUnclear),
    recordId,
    wasInterrupted,
    save,
  })

  function isUnclear() {
    return write.problem.value === 'uncertain'
  }

  /** Answers whether it is saved. `isMeant` asks about what looks like a slip, once it is known what the member has paid. */
  async function save(isMeant: () => Promise<boolean>) {
    if (recordId.value !== undefined || isUnclear() || write.busy.value) return false
    const isSaved = await (id === undefined
      ? write.run(() => create(isMeant), done)
      : write.run(
          () => change(id, isMeant),
          () => notify.success('수정 완료'),
        ))
    if (!isUnclear()) writeStored(pendingKey, null, session)
    return isSaved
  }

  function done(key: number) {
    recordId.value = key
    notify.success('등록 완료')
  }

  async function create(isMeant: () => Promise<boolean>) {
    const seen = editor.terms()
    await editor.know()
    stopUnless(editor.check() && (await isMeant()) && (await editor.mayCome(seen)) && editor.check())
    writeStored(pendingKey, '1', session)
    const { id: key } = (await createPayment(center, editor.payment())) ?? {}
    if (key === undefined) throw new Error('A payment without a key')
    return key
  }

  async function change(key: string, isMeant: () => Promise<boolean>) {
    stopUnless(editor.check() && (await isMeant()))
    const payment = editor.payment()
    const present = readPayment(center, key).then(valuesOf)
    const changed = await edits.layOver(present, payment, valuesOf(editor.start.data!.record!))
    return changePayment(center, key, changed)
  }
}

/** Somebody has gone back to the form, or is needed there: nothing has been sent. */
function stopUnless(isWanted: boolean) {
  if (!isWanted) throw new DOMException('Not wanted', 'AbortError')
}
