import { toValue, watch, type MaybeRefOrGetter } from 'vue'
import { deletePaymentItem, readPaymentItem, type PaymentItem } from '@/api/payments'
import { useWrite } from '@/composables/useWrite'
import { useNotifications } from '@/core/overlay/notifications'
import { ClientError } from '@/utils/clientError'
import { UNCERTAIN_DELETION, usePaymentDelete, type PaymentDeleteItem } from './usePaymentDelete'

const NOT_CHECKED = '삭제 가능한 납부 내역인지 확인하지 못했습니다.'

/** Deletes one payment of a list after the user has confirmed it. `error` is shown above the list. */
export function usePaymentRemoval(options: {
  center: string
  /** Identifies whose payments are shown. When it changes, an open question is withdrawn and no result is reported. */
  owner: MaybeRefOrGetter<unknown>
  isAllowed: () => boolean
  reload: () => unknown
}) {
  const owner = () => toValue(options.owner)
  const notify = useNotifications()
  const { requestDelete, withdraw } = usePaymentDelete()
  const { busy, error, run, reset } = useWrite(UNCERTAIN_DELETION, {
    owner,
    uncertain: UNCERTAIN_DELETION,
  })
  const checking = useWrite(NOT_CHECKED, {
    busy,
    owner,
    uncertain: NOT_CHECKED,
    tell: (text) => (error.value = text),
  })
  watch(
    owner,
    () => {
      withdraw()
      reset()
    },
    { flush: 'sync' },
  )
  return { busy, error, remove }

  async function remove(item: PaymentDeleteItem, id: number | string) {
    const asked = owner()
    if (busy.value) return
    const present = await lookAt(id)
    if (!present || owner() !== asked) return
    const { amount, actual_payment_date } = present
    if (
      !(await requestDelete([{ ...item, id, amount, actual_payment_date }])) ||
      !options.isAllowed() ||
      owner() !== asked
    )
      return
    await run(
      () => deletePaymentItem(options.center, id),
      () => notify.success('삭제 완료'),
    )
    // Load the list after a failure as well: the payment may have been deleted.
    if (owner() === asked) await options.reload()
  }

  /**
   * Loads the payment first: one that was paid by a bill can't be deleted while the bill counts as paid, which only
   * the server knows.
   */
  async function lookAt(id: number | string) {
    let found: PaymentItem | undefined
    await checking.run(
      async () => {
        const item = await readPaymentItem(options.center, id)
        if (item.can_delete_latest === false)
          throw new ClientError(item.latest_block_reason || '최신 납부 내역만 삭제할 수 있습니다.')
        return item
      },
      (item) => (found = item),
    )
    return found
  }
}
