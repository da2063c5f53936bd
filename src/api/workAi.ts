import { isInvalid } from '@/core/errors'
import { answerFields } from '@/core/refusal'
import type { MemberDraftFields } from '@/utils/memberDraft'
import { request } from './request'

/** What the user typed, with the conversation it continues, or the option chosen from the last answer. */
export type WorkAiRequest = { message: string; context?: string } | { choice: string }

export interface WorkAiAnswer {
  /** "confirmation": a task waits for the user's word. "choice": one option is needed. "form": the member form goes on. */
  kind?: string
  title?: string
  message?: string
  /** The help articles behind the answer. */
  sources?: { id: string; title: string }[]
  total?: number
  details?: { label: string; value: unknown }[]
  choices?: { token: string; label: string }[]
  columns?: { key: string; label: string }[]
  rows?: Record<string, unknown>[]
  /** There are more rows than these. */
  truncated?: boolean
  /** Carries the task out; valid for ten minutes. */
  token?: string
  /** What the user must agree to first. */
  acknowledgement?: string
  confirm_label?: string
  /** Handed over, outcome not known yet: the same token asks again. */
  pending?: boolean
  member_draft?: MemberDraftFields
  url?: string
  url_label?: string
  /** What a next request refers to. */
  context?: string
}

/** The server asks an outside service, which may think for two minutes. */
const THINKING_TIME = 130_000

export const requestWorkAi = (center: string, question: WorkAiRequest, signal?: AbortSignal) =>
  request.post<WorkAiAnswer>(
    center,
    '/common/work-ai/',
    { ...question, member_form: true },
    { signal, skipProgress: true, timeout: THINKING_TIME },
  )

export const confirmWorkAi = (center: string, token: string, acknowledged = false) =>
  request.post<WorkAiAnswer>(
    center,
    '/common/work-ai/confirm/',
    { token, ...(acknowledged && { acknowledged }) },
    { skipProgress: true },
  )

/** The conversation that the request continued is no longer known. */
export function isWorkAiExpired(error: unknown): boolean {
  return isInvalid(error) && answerFields(error).code === 'work_ai_expired'
}
