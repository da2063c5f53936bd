/** Reads and writes cookies that all web hosts of the service's domain share. */
export function createSharedCookies(document: Document, domain: string) {
  return { read, write, removeMatching }

  function read(name: string): string {
    const entry = document.cookie.split('; ').find((cookie) => cookie.startsWith(`${name}=`))
    try {
      return decodeURIComponent(entry?.slice(name.length + 1) ?? '')
    } catch {
      return ''
    }
  }

  /** An empty value deletes the cookie. */
  function write(name: string, value: string, days = 90) {
    const seconds = value ? days * 86_400 : 0
    document.cookie = `${name}=${encodeURIComponent(value)}; Max-Age=${seconds}; Path=/; Domain=${domain}; SameSite=Lax; Secure`
  }

  /** Deletes cookies of other scripts. The domain they were set for can't be read, so each possible one is tried. */
  function removeMatching(pattern: RegExp) {
    const names = document.cookie.split('; ').map((cookie) => cookie.split('=')[0]!)
    for (const name of names.filter((candidate) => pattern.test(candidate)))
      for (const place of ['', `; Domain=${domain}`, `; Domain=${document.location.hostname}`])
        document.cookie = `${name}=; Max-Age=0; Path=/${place}`
  }
}
