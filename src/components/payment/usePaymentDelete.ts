import { h } from 'vue'
import { useAsk } from '@/core/overlay/ask'
import { formatCount } from '@/utils/count'
import PaymentDeleteItems from './PaymentDeleteItems.vue'

/** What the question shows of a payment; screens pass their own rows. */
export interface PaymentDeleteItem {
  id: number | string
  member_name?: string
  lesson_title?: string
  amount?: number | null
  total_amount?: number | null
  /** As the payment itself tells it: a list may have been read before the last deletion. */
  actual_payment_date?: string | null
}
/** What people read when nobody knows whether a payment is gone. */
export const UNCERTAIN_DELETION = '삭제 결과를 확인하지 못했습니다. 현재 납부 내역을 확인해 주세요.'

/** The question before payments are deleted: `if (await requestDelete([item])) …`. */
export function usePaymentDelete() {
  const ask = useAsk()
  return {
    withdraw: ask.withdraw,
    /** `leftOut`: how many of the chosen ones can't be deleted. */
    requestDelete: (items: PaymentDeleteItem[], leftOut = 0) =>
      ask({
        title: '납부 내역 삭제',
        message: [
          `선택한 수업의 납부 내역 ${formatCount(items.length)}건을 삭제합니다. 실제 결제 환불은 별도로 처리해 주세요.`,
          ...(leftOut ? [`삭제할 수 없는 ${formatCount(leftOut)}건은 제외했습니다.`] : []),
        ].join('\n'),
        confirmText: '삭제',
        type: 'error',
        content: () => h(PaymentDeleteItems, { items }),
      }),
  }
}
