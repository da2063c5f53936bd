import { isInvalid } from '@/core/errors'
import { answerFields } from '@/core/refusal'
import type { MemberDraftFields } from '@/utils/memberDraft'
import { request } from './request'

/** The user's message with the conversation that it continues, or the option chosen from the last response. */
export type WorkAiRequest = { message: string; context?: string } | { choice: string }

export interface WorkAiAnswer {
  /**
   * "confirmation": the user must confirm a task. "choice": the user must choose an option. "form": the member form is filled in.
   */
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
  /** Confirms the task. Valid for ten minutes. */
  token?: string
  /** The text that the user must agree to first. */
  acknowledgement?: string
  confirm_label?: string
  /** The task has started, but its result isn't known yet. Send the same token again to ask for it. */
  pending?: boolean
  member_draft?: MemberDraftFields
  url?: string
  url_label?: string
  /** Identifies the conversation for the next request. */
  context?: string
}

/** The server calls an outside service that may take two minutes. */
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

/** Whether the server no longer knows the conversation that the request continued. */
export function isWorkAiExpired(error: unknown): boolean {
  return isInvalid(error) && answerFields(error).code === 'work_ai_expired'
}
