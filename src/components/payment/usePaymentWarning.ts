import { computed, onScopeDispose, ref } from 'vue'
import { sendPaymentRequest, type AlertAnswer } from '@/api/payments'
import { useFormLeaveGuard } from '@/composables/useFormLeaveGuard'
import { useRecheck } from '@/composables/useRecheck'
import { formatCount } from '@/utils/count'
import { settleInPool } from '@/utils/pool'
import { paymentDueCheck, type PaymentDue, type PresentDue } from './paymentDue'
import type { PaymentWarningOutcome } from './paymentWarning'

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
/** Time after the click within which requests are sent, in milliseconds. */
const LONGEST_RUN = 3_600_000
const INTERRUPTED = outcome('skipped', '미전송', '전송이 오래 중단되어 요청하지 않았습니다.')

/** Sends a dialog's payment requests to the members, once. Those not yet sent when the dialog closes are dropped. */
export function usePaymentWarning(options: {
  isOpen: () => boolean
  center: string
  items: PaymentDue[]
  isAllowed: () => boolean
  sent: () => void
}) {
  const { center, items } = options
  const outcomes = ref<PaymentWarningOutcome[]>([])
  const sending = ref(false)
  const wasStarted = ref(false)
  const { isLooking, recheck } = useRecheck()
  const { read, whyOut, unknown, ...look } = paymentDueCheck(center)
  let isOver = false
  useFormLeaveGuard({ dirty: false, busy: sending })
  onScopeDispose(() => (isOver = true))

  const canSend = computed(
    () => options.isOpen() && options.isAllowed() && !wasStarted.value && items.length > 0,
  )
  /** Says, after the last request, how many members were asked although their latest payments couldn't be loaded. */
  const uncheckedNote = computed(() => {
    const count = outcomes.value.filter(({ isUnchecked }) => isUnchecked).length
    return count && !sending.value ? `${formatCount(count)}건은 ${unknown}` : ''
  })
  return { outcomes, uncheckedNote, isLooking, sending, wasStarted, canSend, send }

  async function send() {
    if (!canSend.value) return
    let present: PresentDue[] = []
    const asked = await recheck(items, { ...look, read: async (rows) => (present = await read(rows)) })
    // If everybody has paid meanwhile, continue without recipients: the dialog then shows why nothing was sent.
    const meant = asked ?? (present.length && present.every(look.blockedFor) ? [] : undefined)
    if (!meant || !canSend.value || isOver) return
    sending.value = wasStarted.value = true
    const isMeant = ({ id }: PaymentDue) => meant.some((one) => one.id === id)
    present.filter((row) => !isMeant(row)).forEach(leaveOut)
    const begun = Date.now()
    await settleInPool(meant, async (row: PresentDue) => {
      // The computer has slept, or the page has waited for a sign-in: the members may have paid since.
      if (Date.now() - begun > LONGEST_RUN) return void outcomes.value.push({ ...INTERRUPTED, id: row.id })
      // In a long list, there was no time to check everybody before. If nobody could be checked, the server is in trouble.
      const isLate = !row.present && present.length > 0 && !isOver
      const [now = row] = isLate ? await read([row]).catch(() => []) : []
      if (isOver) return
      if (whyOut(now) && whyOut(now) !== whyOut(row)) return leaveOut(now)
      const result = options.isAllowed()
        ? await sendPaymentRequest(center, row.payment_detail_id).then(outcomeOf, () => LOST)
        : NOT_ALLOWED
      const isUnchecked = result.status === 'success' && !now.present
      outcomes.value.push({
        ...result,
        id: row.id,
        ...(isUnchecked && { isUnchecked, message: '최근 납부 내역 미확인' }),
      })
    })
    sending.value = false
    if (!isOver) options.sent()

    function leaveOut(row: PresentDue) {
      const why = `${whyOut(row)}: 요청하지 않았습니다.`
      outcomes.value.push({ ...outcome('skipped', '미전송', why), id: row.id })
    }
  }
}
