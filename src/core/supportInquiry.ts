import { inject, provide, ref, shallowRef, type InjectionKey } from 'vue'
import { settings } from './settings'

export const SUPPORT_INQUIRY_CATEGORIES = [
  { value: 'start', label: '가입 및 시작' },
  { value: 'feature', label: '기능 및 이용 방법' },
  { value: 'pricing', label: '요금 및 결제' },
  { value: 'technical', label: '오류 및 기술 문제' },
  { value: 'partnership', label: '제휴 및 기타' },
] as const

export interface SupportInquiryRequest {
  category?: string
  subject?: string
  message?: string
  /** Names the place that asks, so that a half-written inquiry from there is found again. */
  contextKey?: string
}
export type OpenSupportInquiry = (request?: SupportInquiryRequest) => void

export const supportInquiry: InjectionKey<OpenSupportInquiry> = Symbol('support inquiry')

const LONGEST_SUBJECT = 120
const LONGEST_MESSAGE = 3_000

function openSupportPage() {
  window.open(`${settings.supportUrl}#contact`, '_blank', 'noopener,noreferrer')
}

export const useSupportInquiry = (): OpenSupportInquiry => inject(supportInquiry, () => openSupportPage, true)

/** `external`: the shell has no inquiry dialog of its own and sends people to the support page. */
export function provideSupportInquiry({ external = () => false }: { external?: () => boolean } = {}) {
  const isOpen = ref(false)
  const hasOpened = ref(false)
  const initialValues = shallowRef({ category: '', subject: '', message: '' })
  let lastContext: string | undefined
  provide(supportInquiry, open)
  return { isOpen, hasOpened, initialValues, open }

  function open(request?: SupportInquiryRequest) {
    if (external()) return openSupportPage()
    if (isOpen.value) return
    // A click handler may hand over its event.
    const { category, subject, message, contextKey } = isRequest(request) ? request : {}
    const context = contextKey || subject || (message ? `message:${message}` : 'general')
    if (context !== lastContext) {
      lastContext = context
      initialValues.value = {
        category: SUPPORT_INQUIRY_CATEGORIES.some(({ value }) => value === category) ? category! : '',
        subject: String(subject ?? '').slice(0, LONGEST_SUBJECT),
        message: String(message ?? '').slice(0, LONGEST_MESSAGE),
      }
    }
    hasOpened.value = true
    isOpen.value = true
  }
}

const isRequest = (value: unknown): value is SupportInquiryRequest =>
  typeof value === 'object' && value !== null && !(value instanceof Event)
