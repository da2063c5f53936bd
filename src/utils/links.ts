/** Parses an address; returns `undefined` if it is invalid. `URL.canParse` is missing in browsers that are a few years old. */
export function urlOf(text: string, base?: string) {
  try {
    return new URL(text, base)
  } catch {
    return undefined
  }
}

/**
 * Returns the address of a link in a record if it is safe to follow: an address of the client, http or https, and optionally
 * mailto and tel. Returns `undefined` otherwise: show the link as text then.
 */
export function safeLink(address: unknown, also: ('mailto:' | 'tel:')[] = [], base: string = location.href) {
  const text = typeof address === 'string' ? address.trim() : ''
  const url = text ? urlOf(text, base) : undefined
  if (!url) return undefined
  const { protocol, host } = url
  const own = new URL(base)
  const isOwn = protocol === own.protocol && host === own.host
  return isOwn || ['http:', 'https:', ...also].includes(protocol) ? text : undefined
}

/** Returns the absolute web address of a page that the client opens automatically, or `undefined` for any other scheme. */
export function webAddress(address: unknown) {
  const text = typeof address === 'string' ? address.trim() : ''
  return /^https?:$/.test(urlOf(text)?.protocol ?? '') ? text : undefined
}

/**
 * Like `webAddress`, for links written by others. Returns '' if the address contains a name or password, which could be mistaken
 * for the host.
 */
export function plainAddress(address: unknown) {
  const url = urlOf(webAddress(address) ?? '')
  return url && !url.username && !url.password ? url.href : ''
}

/** Like `plainAddress`, for payments and sign-ins: accepts only https. */
export function secureAddress(address: unknown) {
  const plain = plainAddress(address)
  return plain.startsWith('https:') ? plain : undefined
}

/**
 * Whether a request's path contains "..", encoded or not. A key from a manipulated link could otherwise lead to another kind of
 * record.
 */
export function escapesPath(address = '') {
  const path = address.replaceAll(/[?#].*|[\t\n\r]/gs, '')
  try {
    return /(^|[/\\])\.\.?([/\\]|$)/.test(decodeURIComponent(path))
  } catch {
    return true
  }
}
