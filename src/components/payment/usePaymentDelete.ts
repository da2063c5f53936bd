import { h } from 'vue'
import { useAsk } from '@/core/overlay/ask'
import { formatCount } from '@/utils/count'
import PaymentDeleteItems from './PaymentDeleteItems.vue'

/** Payment data shown in the confirmation. Screens pass their own rows. */
export interface PaymentDeleteItem {
  /** Id of the payment, not of the row, which may show another payment after a deletion. */
  id: number | string
  member_name?: string
  lesson_title?: string
  amount?: number | null
  total_amount?: number | null
  /** Load the payment day and amount again before asking: those in the list may be outdated. */
  actual_payment_date?: string | null
}
const readingOf = (item: PaymentDeleteItem) =>
  JSON.stringify([
    item.member_name,
    item.lesson_title,
    item.actual_payment_date,
    item.amount ?? item.total_amount,
  ])
/** Shown when a payment may have been deleted. */
export const UNCERTAIN_DELETION = '삭제 결과를 확인하지 못했습니다. 현재 납부 내역을 확인해 주세요.'

/** Asks before payments are deleted: `if (await requestDelete([item])) …`. */
export function usePaymentDelete() {
  const ask = useAsk()
  /**
   * Ids of payments whose deletion was confirmed, by their displayed text. If another payment with the same text is deleted
   * later, the dialog points out that it isn't the same one.
   */
  const agreed = new Map<string, PaymentDeleteItem['id']>()
  return { withdraw: ask.withdraw, requestDelete }

  /** `leftOut`: number of selected payments that can't be deleted. */
  async function requestDelete(items: PaymentDeleteItem[], leftOut = 0) {
    const isOther = (item: PaymentDeleteItem) => (agreed.get(readingOf(item)) ?? item.id) !== item.id
    const others = new Set(items.filter(isOther).map(({ id }) => id))
    const isWanted = await ask({
      title: '납부 내역 삭제',
      message: [
        `선택한 수업의 납부 내역 ${formatCount(items.length)}건을 삭제합니다. 실제 결제 환불은 별도로 처리해 주세요.`,
        ...(leftOut ? [`삭제할 수 없는 ${formatCount(leftOut)}건은 제외했습니다.`] : []),
      ].join('\n'),
      confirmText: '삭제',
      type: 'error',
      content: () => h(PaymentDeleteItems, { items, others }),
    })
    if (isWanted) for (const item of items) agreed.set(readingOf(item), item.id)
    return isWanted
  }
}
