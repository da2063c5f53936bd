import { request } from './request'

export interface SupportAnswerRequest {
  question: string
  audience: 'app'
  member_title: string
  /** What the asking person can open. */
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

/** Written by anybody, also without an account. */
export interface SupportInquiry {
  name: string
  email: string
  category: string
  subject: string
  message: string
  privacy_agreed: boolean
  /** A trap: people leave it empty. */
  website: string
  turnstile_token: string
}
/** `errors` by field. */
export interface SupportInquiryAnswer {
  detail?: string
  errors?: Record<string, unknown>
}
/** Goes out without session and cookies. */
export async function sendSupportInquiry(endpoint: string, inquiry: SupportInquiry, signal: AbortSignal) {
  const response = await fetch(endpoint, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    credentials: 'omit',
    body: JSON.stringify(inquiry),
    signal,
  })
  const answer: SupportInquiryAnswer | null = await response.json().catch(() => null)
  return { ok: response.ok, status: response.status, answer: answer ?? {} }
}
