import { isCancel } from 'axios'
import { ClientError } from '@/utils/clientError'

/** `uncertain`: the request may have been carried out, nobody knows. */
export type FailureKind = 'conflict' | 'expired' | 'forbidden' | 'refused' | 'uncertain'

const UNCERTAIN = '저장 결과를 확인하지 못했습니다.'
/** What people read when nobody knows whether a save was carried out. */
export const UNCERTAIN_SAVE = `${UNCERTAIN} 반영 여부를 확인한 뒤 다시 시도해 주세요.`
export const UNCERTAIN_IN_LIST = `${UNCERTAIN} 목록에서 반영 여부를 확인해 주세요.`
/** What lists say when a row could not be deleted. */
export const NOT_DELETED = '선택한 항목을 삭제하지 못했습니다. 목록에서 현재 상태를 확인해 주세요.'
/** Where the same input may be saved once more without harm. */
export const UNCERTAIN_BUT_REPEATABLE = `${UNCERTAIN} 입력한 내용은 그대로이니 다시 저장해 주세요.`

interface RequestFailure {
  response?: { status?: number }
  code?: string
  message?: string
}
const asRequestFailure = (error: unknown) => (error ?? {}) as RequestFailure

/** The server's answer to a failed request; 0 when none came. */
export const statusOf = (error: unknown) => asRequestFailure(error).response?.status ?? 0

const means =
  (...codes: number[]) =>
  (error: unknown) =>
    codes.includes(statusOf(error))

/** The server objects to what was filled in. */
export const isInvalid = means(400)
/** The session has ended. */
export const isSignedOut = means(401)
/** The account lacks the right. */
export const isForbidden = means(403)
/** The server knows no such record, or no longer. */
export const isGone = means(404)
/** This account is shown no such record: it is gone, or not for them. */
export const isWithheld = means(403, 404)
/** Somebody else has changed the record since it was read. */
export const isConflict = means(409)
/** What the request names was good for a while only: an upload, a link. */
export const isExpired = means(410)
/** Too many requests in a short time: later, the same one is taken. */
export const isTooOften = means(429)
/** The session has ended, or the account lacks the right. */
export const isShutOut = means(401, 403)
/** The same, or the record is gone: what a screen still shows of it has to leave. */
export const isOutOfReach = means(401, 403, 404)

/**
 * Ends a write like a cancelled request, before anything was sent and without a message: people have looked at a question and gone
 * back.
 */
export function stopUnless(isWanted: boolean) {
  if (!isWanted) throw new DOMException('Not wanted', 'AbortError')
}

/** Cancelled on purpose: callers stay silent. */
export const isCancelled = (error: unknown) =>
  isCancel(error) || (error instanceof Error && error.name === 'AbortError')

export function isTimeout(error: unknown) {
  const { code, message } = error as { code?: string; message?: string }
  return code === 'ECONNABORTED' || code === 'ETIMEDOUT' || /timeout/i.test(message ?? '')
}

export function failureKind(error: unknown): FailureKind {
  // The server refused the token, and there was no session left to ask again in.
  const lostItsSession = asRequestFailure(error).code === 'SESSION_CHANGED'
  if (error instanceof ClientError || lostItsSession) return 'refused'
  if (isConflict(error)) return 'conflict'
  if (isExpired(error)) return 'expired'
  if (isForbidden(error)) return 'forbidden'
  const status = statusOf(error)
  return status >= 400 && status < 500 && status !== 408 ? 'refused' : 'uncertain'
}

/** The only way an error reaches the console: a request's error object carries its headers and body. */
export function logFailure(area: string, error: unknown) {
  if (isCancelled(error)) return
  const { response, code, message } = asRequestFailure(error)
  console.error(`[${area}]`, ...[response?.status, code, message].filter(Boolean))
}
