import { nextTick, onBeforeUnmount, reactive, ref, shallowRef, watch, type Ref } from 'vue'
import { sendSupportInquiry, type SupportInquiryAnswer } from '@/api/support'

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
const LONGEST_WAIT = 20_000
const TOO_MANY = '문의가 연속으로 접수되었습니다. 잠시 후 다시 시도해 주세요.'
const REFUSED = '문의를 전송하지 못했습니다. 잠시 후 다시 시도해 주세요.'
const UNANSWERED = '문의를 전송하지 못했습니다. 입력한 내용으로 다시 시도해 주세요.'
const SENT = '문의가 접수되었습니다. 입력하신 이메일로 답변해 드립니다.'

const textOf = (value: unknown) => (typeof value === 'string' ? value : '')

interface InquiryForm {
  element: Readonly<Ref<HTMLFormElement | null>>
  endpoint: () => string
  check: { token: Ref<string>; error: Ref<string>; render: () => unknown }
  isOpen: () => boolean
  sent: (text: string) => void
}

/** What is written to support. It outlives closing and every failure, until it has been sent or another place asks. */
export function useInquiryForm({ element, endpoint, check, isOpen, sent }: InquiryForm) {
  const form = reactive({ ...EMPTY })
  const busy = ref(false)
  const error = ref('')
  const fields = shallowRef<Record<string, string>>({})
  let begunWith: InquiryValues | undefined | null = null
  let isSent = false
  let current: AbortController | undefined
  onBeforeUnmount(() => {
    current?.abort()
    current = undefined
  })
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
    error.value = ''
    fields.value = {}
  }

  function emptyAfterSending() {
    if (isSent) Object.assign(form, EMPTY)
  }

  async function submitSupportInquiry() {
    if (busy.value || !(await isComplete())) return
    const request = (current = new AbortController())
    const timer = setTimeout(() => request.abort(), LONGEST_WAIT)
    const { privacyAgreed, ...texts } = form
    const inquiry = { ...texts, privacy_agreed: privacyAgreed, turnstile_token: check.token.value }
    let refused = ''
    busy.value = true
    error.value = ''
    fields.value = {}
    try {
      const { ok, status, answer } = await sendSupportInquiry(endpoint(), inquiry, request.signal)
      if (current !== request) return
      if (ok) {
        isSent = true
        sent(textOf(answer.detail) || SENT)
      } else {
        refused = takeRefusal(status, answer)
        check.render()
      }
    } catch {
      if (current !== request) return
      error.value = UNANSWERED
      if (isOpen()) check.render()
    } finally {
      clearTimeout(timer)
      if (current === request) busy.value = false
    }
    await nextTick()
    if (refused && isOpen()) focus(refused)
  }

  async function isComplete() {
    // Blanks alone are nothing, also for the browser.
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

  /** Answers the field that the server names first. */
  function takeRefusal(status: number, { errors, detail }: SupportInquiryAnswer) {
    const entries = Object.entries(errors ?? {})
    fields.value = Object.fromEntries(
      entries.flatMap(([name, text]) => (textOf(text) ? [[name, textOf(text)]] : [])),
    )
    error.value = status === 429 ? TOO_MANY : textOf(entries[0]?.[1]) || textOf(detail) || REFUSED
    return entries[0]?.[0] ?? ''
  }

  function inputOf(field: string) {
    return element.value?.querySelector<HTMLInputElement>(`[data-field="${CSS.escape(field)}"]`)
  }
  function focus(field: string) {
    inputOf(field)?.focus()
  }
}
