import { computed, onScopeDispose, ref } from 'vue'
import { isPaidSince } from '@/api/paymentOrder'
import { listMemberPayments, sendPaymentRequest, type AlertAnswer } from '@/api/payments'
import { useFormLeaveGuard } from '@/composables/useFormLeaveGuard'
import { settleInPool } from '@/utils/pool'
import type { PaymentWarningItem, PaymentWarningOutcome } from './paymentWarning'

const outcome = (
  status: PaymentWarningOutcome['status'],
  label: string,
  message: string,
): Omit<PaymentWarningOutcome, 'id'> => ({ status, label, message })

function outcomeOf({ success, skipped, message }: AlertAnswer) {
  if (success) return outcome('success', '요청 성공', message || '납부 안내를 요청했습니다.')
  if (skipped) return outcome('skipped', '미전송', message || '알림 설정에 따라 전송하지 않았습니다.')
  if (success === false) return outcome('failed', '실패', message || '알림을 전송하지 못했습니다.')
  return outcome('unknown', '확인 필요', '요청 결과를 확인하지 못했습니다.')
}
const NOT_ALLOWED = outcome('skipped', '미전송', '알림 전송 권한이 없어 요청하지 않았습니다.')
const LOST = outcome(
  'unknown',
  '확인 필요',
  '요청 결과를 확인하지 못했습니다. 발송 내역을 먼저 확인해 주세요.',
)

const PAID = outcome('skipped', '미전송', '그사이 납부가 등록되어 요청하지 않았습니다.')
const NOT_CHECKED = outcome('failed', '실패', '최근 납부 내역을 확인하지 못해 요청하지 않았습니다.')

/** The list may have been open for hours: nobody is asked to pay who has just paid. */
async function request(center: string, { member, payment_detail_id: id }: PaymentWarningItem) {
  try {
    if (member && isPaidSince(await listMemberPayments(center, member), id)) return PAID
  } catch {
    return NOT_CHECKED
  }
  return sendPaymentRequest(center, id).then(outcomeOf, () => LOST)
}

/** Sends the requests of a dialog, once. What is still to come after it has gone is dropped. */
export function usePaymentWarning(options: {
  isOpen: () => boolean
  center: string
  items: PaymentWarningItem[]
  isAllowed: () => boolean
  sent: () => void
}) {
  const { center, items } = options
  const outcomes = ref<PaymentWarningOutcome[]>([])
  const sending = ref(false)
  const wasStarted = ref(false)
  let isOver = false
  useFormLeaveGuard({ dirty: false, busy: sending })
  onScopeDispose(() => (isOver = true))

  const canSend = computed(
    () => options.isOpen() && options.isAllowed() && !wasStarted.value && items.length > 0,
  )
  return { outcomes, sending, wasStarted, canSend, send }

  async function send() {
    if (!canSend.value) return
    sending.value = wasStarted.value = true
    await settleInPool(items, async (item) => {
      if (isOver) return
      const result = options.isAllowed() ? await request(center, item) : NOT_ALLOWED
      outcomes.value.push({ ...result, id: item.id })
    })
    sending.value = false
    if (!isOver) options.sent()
  }
}
