import { inject, onScopeDispose, provide, ref, shallowRef, type InjectionKey } from 'vue'
import { isDesktopShell, isNativeApp } from './device/platform'
import { guardInput } from './session/unsavedInput'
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
  /**
   * Identifies the place that opens the inquiry. Opening it from the same place again shows the
   * half-written text.
   */
  contextKey?: string
}
type OpenSupportInquiry = (request?: SupportInquiryRequest) => void

export const supportInquiry: InjectionKey<OpenSupportInquiry> = Symbol('support inquiry')

/** Cloudflare's public test key, which lets everybody pass. */
const TEST_SITE_KEY = '1x00000000000000000000AA'
const HERE = /^(localhost|127\.0\.0\.1|\[?::1\]?)$/
const PRIVATE_NETWORK = /^(10\.\d+|172\.(1[6-9]|2\d|3[01])|192\.168)\.\d+\.\d+$/

/** Returns the bot check's key for this host; empty without one. */
export const pickTurnstileSiteKey = (host = location.hostname) =>
  HERE.test(host) || PRIVATE_NETWORK.test(host) ? TEST_SITE_KEY : settings.turnstileSiteKey

/** Whether inquiries open the support page: the desktop and phone applications have no dialog for them. */
const inquiresOutside = () => isDesktopShell() || isNativeApp()
/** Whether inquiries are possible. If not, hide every link to them. */
export const canSendInquiry = () => !!(inquiresOutside() ? settings.supportUrl : pickTurnstileSiteKey())

const LONGEST_SUBJECT = 120
const LONGEST_MESSAGE = 3_000

function openSupportPage() {
  window.open(`${settings.supportUrl}#contact`, '_blank', 'noopener,noreferrer')
}

export const useSupportInquiry = (): OpenSupportInquiry => inject(supportInquiry, () => openSupportPage, true)

export function provideSupportInquiry({ external = inquiresOutside } = {}) {
  const isOpen = ref(false)
  const hasOpened = ref(false)
  const initialValues = shallowRef({ category: '', subject: '', message: '' })
  let lastContext: string | undefined
  provide(supportInquiry, open)
  // Forgets the text when the session ends; closing the dialog keeps it.
  onScopeDispose(guardInput({ isUnsaved: () => false, release: forget }))
  return { isOpen, hasOpened, initialValues, open }

  function forget() {
    isOpen.value = hasOpened.value = false
    lastContext = undefined
  }

  function open(request?: SupportInquiryRequest) {
    if (external()) return openSupportPage()
    if (isOpen.value) return
    // Buttons that use `open` as their click handler pass an event.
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
