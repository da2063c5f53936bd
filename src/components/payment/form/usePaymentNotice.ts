import { computed, reactive, ref, shallowRef } from 'vue'
import { sendPaymentComplete, type PaymentCompleteAnswer } from '@/api/payments'
import { useWrite } from '@/composables/useWrite'
import { answerFields } from '@/core/refusal'
import type { PaymentCompleteAlertResult } from '../paymentCompleteAlert'

const UNCLEAR = '알림 요청 결과를 확인하지 못했습니다. 납부 내역은 저장되어 있습니다.'

/**
 * Asks whether to notify the member of a recorded payment. The notice can be sent again only after a clear refusal: otherwise it
 * may have arrived.
 */
export function usePaymentNotice(center: string, recordId: () => number | undefined) {
  const isOpen = ref(false)
  const result = shallowRef<PaymentCompleteAlertResult | null>(null)
  const write = useWrite(UNCLEAR, {
    tell: () => (result.value = { type: 'error', message: UNCLEAR }),
  })
  return reactive({ isOpen, result, sending: write.busy, canSend: computed(canSend), send })

  function canSend() {
    return recordId() !== undefined && (!result.value || !!result.value.retryable)
  }

  async function send() {
    const id = recordId()
    if (id === undefined || !canSend()) return
    await write.run(
      () => sendPaymentComplete(center, id).catch(readAnswer),
      (answer) => (result.value = resultOf(answer)),
    )
  }
}

/** Returns the result of the notice, which an error response may contain as well. */
function readAnswer(cause: unknown): PaymentCompleteAnswer {
  const answer = answerFields(cause) as PaymentCompleteAnswer
  if (answer.result) return answer
  throw cause
}

export function resultOf({ result, detail }: PaymentCompleteAnswer): PaymentCompleteAlertResult {
  if (result?.success === true) return { type: 'success', message: '알림 전송을 요청했습니다.' }
  if (result?.skipped === true)
    return { type: 'info', message: detail || '알림 설정에 따라 전송하지 않았습니다.' }
  return {
    type: 'error',
    message: detail || '알림 요청 결과를 확인하지 못했습니다. 납부는 저장되어 있습니다.',
    retryable: result?.success === false && result.reason !== 'exception',
  }
}
