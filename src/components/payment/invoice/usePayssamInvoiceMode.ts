import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { useRouter } from 'vue-router'
import {
  createPayssamInvoice,
  findPayssamInvoice,
  readPayssamConnection,
  type PayssamInvoiceRequest,
} from '@/api/payssam'
import { useWrite } from '@/composables/useWrite'
import { isInvalid } from '@/core/errors'
import { ClientError } from '@/utils/clientError'
import { usePaymentForm } from '../form/usePaymentForm'
import { pendingBills } from './pendingBills'

const MOBILE = /^01[016789]\d{7,8}$/
const UNCLEAR = '접수 결과를 확인하지 못했습니다. 같은 요청으로 다시 확인해 주세요.'

/**
 * Sends a bill instead of recording a payment. The bill's key is stored until the server has answered, even if the
 * page is closed, so that no second bill is created. After an unclear result only the same bill can be sent again.
 */
export function usePayssamInvoiceMode(center: string) {
  const router = useRouter()
  const pending = pendingBills(center)

  const editor = usePaymentForm({ center, isInvoice: true, prepare })
  const environment = ref('')
  /** The phone number in the member's record, until another one is typed. */
  const phone = ref('')
  const reason = ref('수업료')
  const hasTriedToSend = ref(false)
  /** The request whose result is unknown. */
  const frozen = shallowRef<PayssamInvoiceRequest>()
  const invoiceId = ref<number>()
  const isMoving = ref(false)
  const hasNotMoved = ref(false)
  const write = useWrite(UNCLEAR, { uncertain: UNCLEAR })

  watch(
    () => editor.form.member,
    () => (phone.value = editor.member?.tel ?? ''),
    { flush: 'sync' },
  )
  const isPhoneWrong = computed(() => !MOBILE.test(phone.value.replace(/[-\s]/g, '')))
  const isReasonWrong = computed(() => !reason.value.trim())
  // Once phone number and reason are valid, hide further errors until the next click.
  watch([isPhoneWrong, isReasonWrong], (wrong) => wrong.includes(true) || (hasTriedToSend.value = false))

  return reactive({
    editor,
    environment,
    phone,
    reason,
    isPhoneWrong: computed(() => hasTriedToSend.value && isPhoneWrong.value),
    isReasonWrong: computed(() => hasTriedToSend.value && isReasonWrong.value),
    isFrozen: computed(() => !!frozen.value),
    /** Id of the bill, once the server has answered. */
    invoiceId,
    isMoving,
    /** The bill was created, but its page couldn't be opened. */
    hasNotMoved,
    sending: write.busy,
    error: write.error,
    check,
    send,
    showInvoice,
  })

  /** Checks whether bills can be sent, and opens the last one if its response was lost. */
  async function prepare(signal: AbortSignal) {
    const connection = await readPayssamConnection(center, signal)
    environment.value = connection.environment
    if (!connection.active) throw new ClientError('환경설정에서 결제선생 연동을 완료해 주세요.')
    for (const key of pending.keys()) {
      const found = await findPayssamInvoice(center, key, signal)
      if (signal.aborted) return true
      if (!found) continue
      // Keep the key until the bill is on screen.
      if (await router.replace(addressOf(found.id))) throw new Error('The bill could not be shown')
      pending.forget(key)
      return false
    }
    return true
  }

  /** Shows problems from now on. Returns whether there are none. */
  function check() {
    write.reset()
    if (!editor.check()) return false
    hasTriedToSend.value = isPhoneWrong.value || isReasonWrong.value
    return !hasTriedToSend.value
  }

  /** Returns whether the bill was created. */
  function send() {
    if (invoiceId.value !== undefined) return Promise.resolve(false)
    const request = (frozen.value ??= {
      ...editor.payment(),
      phone: phone.value,
      product_name: reason.value,
      request_key: pending.keyFor(editor.form.member),
    })
    return write.run(
      () => {
        pending.add(request)
        return create(request)
      },
      (id) => {
        pending.forget(request.request_key)
        invoiceId.value = id
      },
    )
  }

  async function create(request: PayssamInvoiceRequest) {
    try {
      const { id } = (await createPayssamInvoice(center, request)) ?? {}
      if (id === undefined) throw new Error('A bill without a key')
      return id
    } catch (cause) {
      // Only an invalid request has certainly created no bill: the input can be corrected.
      if (isInvalid(cause)) {
        frozen.value = undefined
        pending.free(request.request_key)
      }
      throw cause
    }
  }

  async function showInvoice() {
    if (invoiceId.value === undefined || isMoving.value) return
    isMoving.value = true
    const failure = await router.push(addressOf(invoiceId.value)).catch((cause: unknown) => cause)
    isMoving.value = false
    hasNotMoved.value = !!failure
  }

  function addressOf(id: number) {
    return { name: 'PayssamInvoiceDetail', params: { code: center, invoiceId: id } }
  }
}
