import { ref, watch, type Ref } from 'vue'
import { SENDING_AGAIN } from '@/api/messages'
import { sendPaymentRequest } from '@/api/payments'
import { useRecheck } from '@/composables/useRecheck'
import { useNotifications } from '@/core/overlay/notifications'
import { readRefusal } from '@/core/refusal'
import { failureKind } from '@/core/errors'
import { useAsk } from '@/core/overlay/ask'
import { joined } from '@/utils/joined'
import { paymentDueCheck } from '../paymentDue'
import type { PaymentRow } from './paymentRows'

const UNKNOWN = '납부 요청 알림 전송을 완료하지 못했습니다. 다시 보내기 전에 발송 내역을 확인해 주세요.'

/**
 * Sends one member a request to pay for a lesson, after the user has confirmed it. `owner` identifies the list: when it changes,
 * the confirmation closes. `distinctName` returns the member's name, as `useDistinctNames` does.
 */
export function usePaymentRequest(
  center: string,
  owner: Readonly<Ref<unknown>>,
  distinctName: (row: PaymentRow) => string,
) {
  const notify = useNotifications()
  const ask = useAsk()
  const { recheck, withdraw } = useRecheck()
  const sending = ref(new Set<PaymentRow['id']>())
  /** Rows for which a payment request got no clear response: the member may have received it. */
  const unclear = new Set<PaymentRow['id']>()
  watch(
    owner,
    () => {
      ask.withdraw()
      withdraw()
    },
    { flush: 'sync' },
  )
  return { isSending: (row: PaymentRow) => sending.value.has(row.id), send }

  function isComplete({ member_pk, lesson_id, payment_detail_id }: PaymentRow) {
    const hasAll = Boolean(member_pk && lesson_id && payment_detail_id)
    if (!hasAll) notify.error('알림 전송에 필요한 정보가 없습니다.')
    return hasAll
  }

  async function send(row: PaymentRow) {
    if (!isComplete(row)) return
    const { lesson_title: lesson } = row
    const name = distinctName(row)
    const question = {
      title: '납부 요청 알림',
      message: `${name}에게 납부 요청 알림을 전송할까요?${lesson ? `\n수업: ${lesson}` : ''}`,
      confirmText: '전송',
      type: 'warning',
    } as const
    const again = { ...SENDING_AGAIN, message: `${joined(name, lesson)}\n${SENDING_AGAIN.message}` }
    const isWanted = await ask(unclear.has(row.id) ? again : question)
    if (!isWanted || sending.value.has(row.id)) return
    sending.value.add(row.id)
    try {
      const due = {
        ...row,
        payment_detail_id: row.payment_detail_id!,
        member: row.member_pk!,
        member_name: name,
        lesson_title: lesson ?? '',
      }
      if (!(await recheck([due], paymentDueCheck(center)))) return
      const answer = await sendPaymentRequest(center, row.payment_detail_id!)
      if (answer.success) {
        unclear.delete(row.id)
        notify.success('납부 요청 알림 전송 완료')
      } else if (answer.skipped) notify.info(answer.message || '설정에 따라 알림을 전송하지 않았습니다.')
      else notify.error(answer.message || UNKNOWN)
    } catch (cause) {
      const isRefused = failureKind(cause) !== 'uncertain'
      if (!isRefused) unclear.add(row.id)
      notify.error(isRefused ? (await readRefusal(cause, UNKNOWN)).text : UNKNOWN)
    } finally {
      sending.value.delete(row.id)
    }
  }
}
