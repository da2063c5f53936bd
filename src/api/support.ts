import { isWebPage } from '@/core/apiClient'
import { request } from './request'

interface SupportAnswerRequest {
  question: string
  audience: 'app'
  member_title: string
  /** Screens that the user can open. */
  available_screens: { label: string; group: string; description: string }[]
}
export interface SupportAnswer {
  answer?: string
  /** The help articles behind the answer. */
  sources?: { id: string }[]
}
const ANSWER_TIMEOUT = 30_000

export const askSupport = (center: string | undefined, question: SupportAnswerRequest, signal: AbortSignal) =>
  request.post<SupportAnswer>(center, '/common/support/answer/', question, {
    signal,
    timeout: ANSWER_TIMEOUT,
  })

/** An inquiry to the service. The sender needs no account. */
export interface SupportInquiry {
  name: string
  email: string
  category: string
  subject: string
  message: string
  privacy_agreed: boolean
  /** Hidden field that only bots fill in. */
  website: string
  turnstile_token: string
}
/** Response to an inquiry. `errors` holds the messages by field. */
interface SupportInquiryAnswer {
  detail?: string
  errors?: Record<string, unknown>
}
const INQUIRY_TIMEOUT = 20_000

/**
 * Sends the inquiry without session and cookies. Returns the message for the sender. A refusal is thrown in the same form as by
 * other requests.
 */
export async function sendSupportInquiry(endpoint: string, inquiry: SupportInquiry) {
  const response = await fetch(endpoint, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    credentials: 'omit',
    body: JSON.stringify(inquiry),
    signal: AbortSignal.timeout(INQUIRY_TIMEOUT),
  })
  const text = await response.text().catch(() => '')
  if (response.ok && isWebPage(text)) throw new Error('A page instead of data')
  const answer: SupportInquiryAnswer | null = await new Response(text).json().catch(() => null)
  const { detail, errors } = answer ?? {}
  if (response.ok) return detail
  const { status } = response
  throw Object.assign(new Error('Refused inquiry'), { response: { status, data: { ...errors, detail } } })
}
