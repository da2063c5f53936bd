import { computed, reactive, ref } from 'vue'
import {
  changePayssamInvoice,
  payssamStateLabels,
  readPayssamConnection,
  readPayssamInvoice,
  type PayssamAction,
  type PayssamInvoice,
} from '@/api/payssam'
import { useLoad } from '@/composables/useLoad'
import { useWrite } from '@/composables/useWrite'
import { useStaffAccess } from '@/core/center/staffAccess'
import { labelIn } from '@/utils/labelIn'
import { createRequestId } from '@/utils/requestIdentity'
import { canBeSettled, offeredActions } from './invoiceActions'
import { useInvoicePolling } from './useInvoicePolling'

export type InvoiceRecord = ReturnType<typeof usePayssamInvoice>

const NOT_DONE = '요청 결과를 확인하지 못했습니다. 상태 확인을 눌러 주세요.'
const NOT_SETTLED = '수납을 조정하지 못했습니다. 입력한 내용은 유지됩니다. 수납 내역을 확인해 주세요.'
const MAYBE_SETTLED =
  '수납 조정 결과를 확인하지 못했습니다. 입력한 내용은 유지됩니다. 수납 내역을 확인해 주세요.'

/**
 * A bill with its state and actions. It is updated regularly, except while `isDeciding`: nothing may change under an
 * open question or menu.
 */
export function usePayssamInvoice(center: string, id: string, isDeciding: () => boolean) {
  const access = useStaffAccess(center)
  const canManage = computed(() => access.can('payments', 'manage'))
  const start = useLoad({
    key: id,
    read: async (_id, signal) => {
      const [invoice, connection] = await Promise.all([
        readPayssamInvoice(center, id, { signal }),
        readPayssamConnection(center, signal),
      ])
      return { invoice, connection }
    },
    failure: '청구서를 불러오지 못했습니다.',
    showsServerReason: true,
    area: 'payssam invoice',
  })
  const { busy: running, ...acting } = useWrite(NOT_DONE, { uncertain: NOT_DONE })
  const settling = useWrite(NOT_SETTLED, { uncertain: MAYBE_SETTLED, busy: running })
  const asksOnly = ref(false)
  const news = ref('')
  const isStale = ref(false)
  /** The last action and its key, kept until it has succeeded, so that a repeated request isn't carried out twice. */
  let pending: { action: PayssamAction; request_key: string } | undefined

  const invoice = computed(() => start.data.value?.invoice)
  const actions = computed(() => {
    const { data } = start
    return data.value && canManage.value ? offeredActions(data.value.invoice, data.value.connection) : []
  })
  const canSettle = computed(() => {
    const { data } = start
    return !!data.value && canManage.value && canBeSettled(data.value.invoice, data.value.connection)
  })
  const isBusy = computed(() => running.value || start.loading.value)
  useInvoicePolling(() => !!invoice.value && !isBusy.value && !isDeciding(), look)

  return reactive({
    invoice,
    loading: start.loading,
    /** An action is running. `isChecking`: it only loads the current state. */
    running,
    isChecking: computed(() => running.value && asksOnly.value),
    isBusy,
    actions,
    canSettle,
    /** Message about a changed state of the bill, or about the result of `check`. */
    news,
    isStale,
    error: computed(() => start.error.value || acting.error.value),
    settlingError: settling.error,
    reload,
    check,
    act,
    settle,
  })

  async function reload() {
    if (isBusy.value) return false
    acting.reset()
    news.value = ''
    await start.reload()
    if (start.error.value) return false
    isStale.value = false
    return true
  }

  async function look(signal: AbortSignal) {
    try {
      const fresh = await readPayssamInvoice(center, id, { signal, skipProgress: true })
      if (signal.aborted) return
      const { state, posting_status } = invoice.value!
      if (fresh.state !== state || fresh.posting_status !== posting_status)
        news.value = `청구서 상태가 갱신되었습니다. 현재 ${shownState(fresh)} 상태입니다.`
      take(fresh)
    } catch {
      if (!signal.aborted) isStale.value = true
    }
  }

  function take(fresh: PayssamInvoice) {
    start.data.value = { ...start.data.value!, invoice: fresh }
    isStale.value = false
  }

  async function check() {
    if (isBusy.value || !invoice.value) return
    clearTexts()
    asksOnly.value = true
    await acting.run(
      () => changePayssamInvoice(center, id, { action: 'refresh' }),
      (fresh) => {
        take(fresh)
        news.value = `상태를 확인했습니다. 현재 ${shownState(fresh)} 상태입니다.`
      },
    )
    asksOnly.value = false
  }

  async function act(action: PayssamAction) {
    if (isBusy.value || !actions.value.includes(action)) return
    clearTexts()
    if (pending?.action !== action) pending = { action, request_key: createRequestId() }
    const request = pending
    const isDone = await acting.run(
      () => changePayssamInvoice(center, id, request),
      (fresh) => {
        take(fresh)
        pending = undefined
      },
    )
    // Load the bill again: the family may have paid while the question was open.
    if (!isDone) await look(new AbortController().signal)
  }

  /** Saves how many visits of each lesson are left. Returns whether that succeeded. */
  async function settle(remaining: Record<number, number>, note: string) {
    const review = invoice.value?.cancellation_review
    if (isBusy.value || !review) return false
    return settling.run(
      () =>
        changePayssamInvoice(center, id, {
          action: 'resolve_cancel',
          revision: review.revision,
          note,
          remaining_counts: remaining,
        }),
      take,
    )
  }

  function clearTexts() {
    start.error.value = ''
    news.value = ''
  }
}

const shownState = ({ state }: PayssamInvoice) => labelIn(payssamStateLabels, state) ?? '확인 필요'
