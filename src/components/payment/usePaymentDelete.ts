import { onScopeDispose, shallowRef } from 'vue'

/** What the question shows of a payment; screens pass their own rows. */
export interface PaymentDeleteItem {
  id: number | string
  member_name?: string
  lesson_title?: string
  amount?: number | null
  total_amount?: number | null
}

/** The question before payments are deleted: `if (await requestDelete([item])) …`, asked by PaymentDeleteDialog. */
export function usePaymentDelete() {
  const deleteTargets = shallowRef<PaymentDeleteItem[]>([])
  let answerPending: ((isConfirmed: boolean) => void) | undefined
  onScopeDispose(() => resolveDelete(false))

  return { deleteTargets, requestDelete, resolveDelete }

  /** While a question is open, another one is answered no. */
  async function requestDelete(items: PaymentDeleteItem[]) {
    if (answerPending) return false
    deleteTargets.value = items
    return new Promise<boolean>((resolve) => (answerPending = resolve))
  }

  function resolveDelete(isConfirmed: boolean) {
    deleteTargets.value = []
    answerPending?.(isConfirmed)
    answerPending = undefined
  }
}
