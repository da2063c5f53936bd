import { nextTick, reactive, watch, type Ref } from 'vue'
import { sendSupportInquiry } from '@/api/support'
import { useWrite } from '@/composables/useWrite'
import { isRateLimited, statusOf } from '@/core/errors'
import { readRefusal } from '@/core/refusal'
import { ClientError } from '@/utils/clientError'

export interface InquiryValues {
  category?: string
  subject?: string
  message?: string
}
const EMPTY = {
  name: '',
  email: '',
  category: '',
  subject: '',
  message: '',
  website: '',
  privacyAgreed: false,
}
const SHORTEST = { subject: 2, message: 10 }
const TOO_MANY = '문의가 연속으로 접수되었습니다. 잠시 후 다시 시도해 주세요.'
const REFUSED = '문의를 전송하지 못했습니다. 잠시 후 다시 시도해 주세요.'
const UNANSWERED = '문의가 접수되었는지 확인하지 못했습니다. 입력한 내용은 그대로이니 다시 보내 주세요.'
const SENT = '문의가 접수되었습니다. 입력하신 이메일로 답변해 드립니다.'

interface InquiryForm {
  element: Readonly<Ref<HTMLFormElement | null>>
  endpoint: () => string
  check: { token: Ref<string>; error: Ref<string>; render: () => unknown }
  isOpen: () => boolean
  sent: (text: string) => void
}

/**
 * The input of an inquiry to support. It survives closing the dialog and failures, until it is sent or opened
 * with other initial values.
 */
export function useInquiryForm({ element, endpoint, check, isOpen, sent }: InquiryForm) {
  const form = reactive({ ...EMPTY })
  const { busy, error, fields, run, reset } = useWrite(REFUSED, { uncertain: UNANSWERED, tell })
  let begunWith: InquiryValues | undefined | null = null
  let isSent = false
  watch(
    () => form.category,
    () => {
      const { category: _mended, ...others } = fields.value
      fields.value = others
    },
  )
  return { form, busy, error, fields, begin, emptyAfterSending, submitSupportInquiry }

  function begin(values?: InquiryValues) {
    if (isSent || values !== begunWith) Object.assign(form, EMPTY, values)
    begunWith = values
    isSent = false
    reset()
  }

  function emptyAfterSending() {
    if (isSent) Object.assign(form, EMPTY)
  }

  async function submitSupportInquiry() {
    if (busy.value || !(await isComplete())) return
    const { privacyAgreed, ...texts } = form
    const inquiry = { ...texts, privacy_agreed: privacyAgreed, turnstile_token: check.token.value }
    const isAccepted = await run(
      () => sendSupportInquiry(endpoint(), inquiry).catch(explain),
      (answer) => {
        isSent = true
        sent(answer || SENT)
      },
    )
    const [refused] = Object.keys(fields.value)
    if (isAccepted || !refused) return
    await nextTick()
    if (isOpen()) focus(refused)
  }

  async function explain(cause: unknown): Promise<never> {
    if (isRateLimited(cause)) throw new ClientError(TOO_MANY)
    // Treat server errors as refusals: here they mean that the inquiry wasn't sent.
    throw statusOf(cause) >= 500 ? new ClientError((await readRefusal(cause, REFUSED)).text) : cause
  }

  /** Shows the error and a new bot check, as the old one was valid for one request. */
  function tell() {
    error.value = Object.values(fields.value)[0] ?? error.value
    if (isOpen()) check.render()
  }

  async function isComplete() {
    // Text of only spaces counts as empty, also for the browser's validation.
    for (const field of ['name', 'email', 'subject', 'message'] as const) form[field] = form[field].trim()
    if (!form.category) {
      fields.value = { ...fields.value, category: '문의 유형을 선택해 주세요.' }
      focus('category')
      return false
    }
    await nextTick()
    for (const [field, shortest] of Object.entries(SHORTEST)) {
      const { length } = form[field as keyof typeof SHORTEST]
      const isShort = length > 0 && length < shortest
      inputOf(field)?.setCustomValidity(isShort ? `${shortest}자 이상 입력해 주세요.` : '')
    }
    if (element.value && !element.value.reportValidity()) return false
    if (check.token.value) return true
    check.error.value = '보안 확인을 완료해 주세요.'
    return false
  }

  function inputOf(field: string) {
    return element.value?.querySelector<HTMLInputElement>(`[data-field="${CSS.escape(field)}"]`)
  }
  function focus(field: string) {
    inputOf(field)?.focus()
  }
}
