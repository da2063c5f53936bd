import { isCancel } from 'axios'
import { ClientError } from '@/utils/clientError'

/** `uncertain`: the request may have been carried out. */
export type FailureKind = 'conflict' | 'expired' | 'forbidden' | 'refused' | 'uncertain'

const UNCERTAIN = '저장 결과를 확인하지 못했습니다.'
/** Message for a save that may have been carried out. */
export const UNCERTAIN_SAVE = `${UNCERTAIN} 반영 여부를 확인한 뒤 다시 시도해 주세요.`
export const UNCERTAIN_IN_LIST = `${UNCERTAIN} 목록에서 반영 여부를 확인해 주세요.`
/** Message of a list whose row could not be deleted. */
export const NOT_DELETED = '선택한 항목을 삭제하지 못했습니다. 목록에서 현재 상태를 확인해 주세요.'
/** Message for a save that may have been carried out, and can be repeated without harm. */
export const UNCERTAIN_BUT_REPEATABLE = `${UNCERTAIN} 입력한 내용은 그대로이니 다시 저장해 주세요.`

interface RequestFailure {
  response?: { status?: number }
  code?: string
  message?: string
}
const asRequestFailure = (error: unknown) => (error ?? {}) as RequestFailure

/** Returns the HTTP status of a failed request; 0 without a response. */
export const statusOf = (error: unknown) => asRequestFailure(error).response?.status ?? 0

const means =
  (...codes: number[]) =>
  (error: unknown) =>
    codes.includes(statusOf(error))

/** The server rejects the input. */
export const isInvalid = means(400)
export const isSignedOut = means(401)
export const isForbidden = means(403)
/** The record doesn't exist, or no longer. */
export const isGone = means(404)
/** The record is gone, or this account may not see it. */
export const isHiddenOrGone = means(403, 404)
/** Somebody else has changed the record since it was read. */
export const isConflict = means(409)
/** The request names something that has expired, such as an upload or a link. */
export const isExpired = means(410)
/** Too many requests in a short time: the same one succeeds later. */
export const isRateLimited = means(429)
/** The session has ended, or the account lacks the right. */
export const isAccessLost = means(401, 403)
/** The session has ended, the right is missing or the record is gone: screens must remove what they show of it. */
export const isAccessLostOrGone = means(401, 403, 404)

/**
 * Throws the error that cancels a write without a message, if the user has answered a question with no. Call
 * it before anything is sent.
 */
export function cancelUnless(isWanted: boolean) {
  if (!isWanted) throw new DOMException('Not wanted', 'AbortError')
}

/** Whether a request was cancelled on purpose. Callers then show no message. */
export const isCancelled = (error: unknown) =>
  isCancel(error) || (error instanceof Error && error.name === 'AbortError')

export function isTimeout(error: unknown) {
  const { code, message } = error as { code?: string; message?: string }
  return code === 'ECONNABORTED' || code === 'ETIMEDOUT' || /timeout/i.test(message ?? '')
}

export function failureKind(error: unknown): FailureKind {
  // The server has refused the token, and there was no session left for another attempt.
  const lostItsSession = asRequestFailure(error).code === 'SESSION_CHANGED'
  if (error instanceof ClientError || lostItsSession) return 'refused'
  if (isConflict(error)) return 'conflict'
  if (isExpired(error)) return 'expired'
  if (isForbidden(error)) return 'forbidden'
  const status = statusOf(error)
  return status >= 400 && status < 500 && status !== 408 ? 'refused' : 'uncertain'
}

/**
 * Logs an error without the headers and body of its request. Never log a request's error object itself: it
 * contains both.
 */
export function logFailure(area: string, error: unknown) {
  if (isCancelled(error)) return
  const { response, code, message } = asRequestFailure(error)
  console.error(`[${area}]`, ...[response?.status, code, message].filter(Boolean))
}
