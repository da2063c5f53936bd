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
}

/** The question before payments are deleted: `if (await requestDelete([item])) …`. */
export function usePaymentDelete() {
  const ask = useAsk()
  return {
    withdraw: ask.withdraw,
    requestDelete: (items: PaymentDeleteItem[]) =>
      ask({
        title: '납부 내역 삭제',
        message: `선택한 수업의 납부 내역 ${formatCount(items.length)}건을 삭제합니다. 실제 결제 환불은 별도로 처리해 주세요.`,
        confirmText: '삭제',
        type: 'error',
        content: () => h(PaymentDeleteItems, { items }),
      }),
  }
}
