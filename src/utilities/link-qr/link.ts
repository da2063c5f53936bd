/*
 * Turns typed text into the address and title of a QR code, or throws a `ClientError` with the
 * message to show. Text checks run before URL parsing, and host and length checks run on the
 * parsed result. The file name is built from the validated pair.
 */
import { ClientError } from '@/utils/clientError'
import { urlOf } from '@/utils/links'
import { safeFileName } from '../fileName'

const MAX_ADDRESS_BYTES = 1200
const MAX_TITLE = 60
export const EXAMPLE_ADDRESS = 'https://example.com/apply'

const HIDDEN_OR_SPACE = /[\s\\\u0000-\u001f\u007f-\u009f\u200b-\u200f\u202a-\u202e\u2060-\u206f]/
const WEB_SCHEME = /^https?:\/\//i
const OTHER_SCHEME = /^[a-z][a-z\d+.-]*:/i
/**
 * Lets `localhost:8080` through, which `OTHER_SCHEME` would otherwise read as a scheme named
 * `localhost`.
 */
const HOST_WITH_PORT = /^[^/?#:]+:\d+(?:[/?#]|$)/
const LABEL = /^[a-z\d](?:[a-z\d-]{0,61}[a-z\d])?$/i

/** Returns the address as browsers write it, with "https://" added if the scheme is missing. */
export function normalizeQrUrl(typed: string): string {
  const text = typed.trim()
  if (!text) throw new ClientError('QR로 연결할 웹 주소를 입력해 주세요.')
  if (HIDDEN_OR_SPACE.test(text)) throw new ClientError('주소 안의 공백·줄바꿈을 지우고 다시 입력해 주세요.')

  const hasScheme = WEB_SCHEME.test(text)
  const isForeign = text.startsWith('//') || (OTHER_SCHEME.test(text) && !HOST_WITH_PORT.test(text))
  if (!hasScheme && isForeign)
    throw new ClientError('http:// 또는 https://로 시작하는 웹 주소를 입력해 주세요.')
  const address = hasScheme ? text : `https://${text}`
  const url = urlOf(address)
  if (!url) throw new ClientError(`웹 주소를 확인해 주세요. 예: ${EXAMPLE_ADDRESS}`)
  if (url.username || url.password)
    throw new ClientError('아이디·비밀번호가 포함되지 않은 웹 주소를 입력해 주세요.')
  if (!isReachableHost(url.hostname))
    throw new ClientError(`사이트 주소를 확인해 주세요. 예: ${new URL(EXAMPLE_ADDRESS).hostname}`)
  // Measured after normalization, because percent-encoding makes text longer: one Hangul syllable
  // in a path becomes nine bytes.
  if (new TextEncoder().encode(url.href).length > MAX_ADDRESS_BYTES)
    throw new ClientError('주소가 너무 깁니다. 해당 사이트의 공유용 주소를 사용해 주세요.')
  return url.href
}

/**
 * Accepts bracketed IPv6 addresses and `localhost`; other hosts need at least two labels, so
 * `intranet` is refused. One trailing dot is ignored.
 */
function isReachableHost(hostname: string) {
  if (hostname.startsWith('[') || hostname === 'localhost') return true
  const host = hostname.replace(/\.$/, '')
  const labels = host.split('.')
  return labels.length > 1 && host.length <= 253 && labels.every((label) => LABEL.test(label))
}

export function validateQrInput(address: string, typedTitle: string) {
  const href = normalizeQrUrl(address)
  const title = typedTitle.trim()
  if (title.length > MAX_TITLE) throw new ClientError('안내 제목은 60자 이내로 입력해 주세요.')
  // Trimming has already removed tabs and line breaks at the ends, so this finds those inside.
  if (/[\u0000-\u001f\u007f-\u009f]/.test(title))
    throw new ClientError('안내 제목은 줄바꿈 없이 입력해 주세요.')
  return { href, title }
}

export const qrFileName = ({ href, title }: { href: string; title: string }) =>
  `${safeFileName(title || new URL(href).hostname, { limit: 60, fallback: '링크' })}-QR.png`
