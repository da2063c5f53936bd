/** The address that a text names, if it names one. `URL.canParse` is missing in browsers of a few years ago. */
export function urlOf(text: string, base?: string) {
  try {
    return new URL(text, base)
  } catch {
    return undefined
  }
}

/**
 * The address of a link in a record when it may be followed: one of the client itself, http or https, and where a screen
 * offers them mailto and tel. Otherwise nothing, and the link is shown as text.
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

/** The absolute web address of a page that the client opens by itself; nothing for any other scheme. */
export function webAddress(address: unknown) {
  const text = typeof address === 'string' ? address.trim() : ''
  return /^https?:$/.test(urlOf(text)?.protocol ?? '') ? text : undefined
}

/** The same of a link that others have written, in which a name or password would pass for the host's; empty for any other. */
export function plainAddress(address: unknown) {
  const url = urlOf(webAddress(address) ?? '')
  return url && !url.username && !url.password ? url.href : ''
}

/** And where money or a sign-in is at stake: encrypted. */
export function secureAddress(address: unknown) {
  const plain = plainAddress(address)
  return plain.startsWith('https:') ? plain : undefined
}

/**
 * A key out of a crafted link must not lead a request to another kind of record: browsers resolve "..", and servers on the way do so
 * even where it is encoded.
 */
export function leavesItsPath(address = '') {
  const path = address.replaceAll(/[?#].*|[\t\n\r]/gs, '')
  try {
    return /(^|[/\\])\.\.?([/\\]|$)/.test(decodeURIComponent(path))
  } catch {
    return true
  }
}
