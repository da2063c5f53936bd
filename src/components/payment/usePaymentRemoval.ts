import { toValue, watch, type MaybeRefOrGetter } from 'vue'
import { deletePaymentItem } from '@/api/payments'
import { useWrite } from '@/composables/useWrite'
import { useNotifications } from '@/core/overlay/notifications'
import { usePaymentDelete, type PaymentDeleteItem } from './usePaymentDelete'

const UNCERTAIN = '삭제 결과를 확인하지 못했습니다. 현재 납부 내역을 확인해 주세요.'

/** Deletes one payment of a list, after PaymentDeleteDialog has asked. `error` stands above the list. */
export function usePaymentRemoval(options: {
  center: string
  /** Whose payments are on screen: when that changes, an open question is answered no, and no outcome is told. */
  owner: MaybeRefOrGetter<unknown>
  isAllowed: () => boolean
  reload: () => unknown
}) {
  const owner = () => toValue(options.owner)
  const notify = useNotifications()
  const { deleteTargets, requestDelete, resolveDelete } = usePaymentDelete()
  const { busy, error, run, reset } = useWrite(UNCERTAIN, { owner, uncertain: UNCERTAIN })
  watch(
    owner,
    () => {
      resolveDelete(false)
      reset()
    },
    { flush: 'sync' },
  )
  return { deleteTargets, resolveDelete, busy, error, remove }

  async function remove(item: PaymentDeleteItem, id: number | string) {
    const asked = owner()
    if (busy.value || !(await requestDelete([item])) || !options.isAllowed() || owner() !== asked) return
    await run(
      () => deletePaymentItem(options.center, id),
      () => notify.success('삭제 완료'),
    )
    // Also after a failure: only the list tells what became of the payment.
    if (owner() === asked) await options.reload()
  }
}
