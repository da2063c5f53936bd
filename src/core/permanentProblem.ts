import { withParticle } from '@/utils/particles'
import { ClientError } from '@/utils/clientError'
import { isForbidden, isGone } from './errors'
import { NOT_FOUND, readRefusal } from './refusal'

/** Endings of messages about problems that another attempt can't solve. */
const GONE = '삭제되었거나 접근 권한이 변경되었을 수 있습니다.'
const CLOSED = '센터 관리자에게 권한을 요청해 주세요.'
const LASTING = [GONE, CLOSED, NOT_FOUND, '권한이 없습니다.', '센터 관리자에게 문의해 주세요.']

/** Whether a message is about a problem that "다시 시도" can't solve. Screens then offer a way back instead. */
export const isPermanent = (text = '') => LASTING.some((end) => text.endsWith(end))

/** Whether a message asks for a smaller period or the like: the same attempt would fail again. */
export const asksForSmallerRange = (text: string) => text.endsWith('좁혀 주세요.')

/**
 * Returns the message for a record that is gone or that the account may not see. It replaces `failure`,
 * such as "차량을 불러오지 못했습니다.", whose first word it uses. The server's `reason` takes precedence. Empty if
 * another attempt may succeed.
 */
export function permanentProblem(cause: unknown, failure: string, reason = '') {
  const [, what = '이 내용'] = /^(.+?)[을를] 불러오지 못했습니다/.exec(failure) ?? []
  const named = reason === NOT_FOUND ? '' : reason
  if (isGone(cause)) return `${named || `${withParticle(what, '을')} 찾을 수 없습니다.`} ${GONE}`
  if (isForbidden(cause)) return `${reason || `${withParticle(what, '을')} 볼 권한이 없습니다.`} ${CLOSED}`
  return ''
}

/**
 * Returns the message for a failed load: the server's reason if it gave one, and whom to ask if a right is
 * missing.
 */
export async function loadProblem(cause: unknown, failure: string) {
  const { text } = await readRefusal(cause, failure)
  return permanentProblem(cause, failure, text === failure ? '' : text) || text
}

/**
 * Returns an error handler for data that a screen loads from another area:
 * `list.catch(tellMissingRight('회원 목록'))` throws an error that names the missing right.
 */
export const tellMissingRight =
  (what: string) =>
  (cause: unknown): never => {
    if (!isForbidden(cause)) throw cause
    throw new ClientError(permanentProblem(cause, `${withParticle(what, '을')} 불러오지 못했습니다.`))
  }
