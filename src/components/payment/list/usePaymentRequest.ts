import { ref, watch, type Ref } from 'vue'
import { SENDING_AGAIN } from '@/api/messages'
import { isPaidSince } from '@/api/paymentOrder'
import { listMemberPayments, sendPaymentRequest } from '@/api/payments'
import { readBeforeWrite } from '@/composables/recordEdits'
import { useNotifications } from '@/core/overlay/notifications'
import { readRefusal } from '@/core/refusal'
import { failureKind } from '@/core/errors'
import { useAsk } from '@/core/overlay/ask'
import { joined } from '@/utils/joined'
import type { PaymentRow } from './paymentRows'

const NOT_CHECKED = '최근 납부 내역을 확인하지 못해 요청하지 않았습니다. 다시 시도해 주세요.'
const UNKNOWN = '납부 요청 알림 전송을 완료하지 못했습니다. 다시 보내기 전에 발송 내역을 확인해 주세요.'

/** Asks one member to pay for a lesson, after a question. `owner` names the list: another one closes the question. */
export function usePaymentRequest(center: string, owner: Readonly<Ref<unknown>>) {
  const notify = useNotifications()
  const ask = useAsk()
  const sending = ref(new Set<PaymentRow['id']>())
  /** Perhaps it has gone out. */
  const unclear = new Set<PaymentRow['id']>()
  watch(owner, ask.withdraw, { flush: 'sync' })
  return { isSending: (row: PaymentRow) => sending.value.has(row.id), send }

  function isComplete({ member_pk, lesson_id, payment_detail_id }: PaymentRow) {
    const hasAll = Boolean(member_pk && lesson_id && payment_detail_id)
    if (!hasAll) notify.error('알림 전송에 필요한 정보가 없습니다.')
    return hasAll
  }

  async function send(row: PaymentRow) {
    if (!isComplete(row)) return
    const { member_name: name, lesson_title: lesson } = row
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
      const payments = await readBeforeWrite(listMemberPayments(center, row.member_pk!), NOT_CHECKED)
      if (isPaidSince(payments, row.payment_detail_id!))
        return notify.info('그사이 납부가 등록되어 요청하지 않았습니다.')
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
