import { urlOf, webAddress } from '@/utils/links'
import { isDesktopShell, isNativeApp } from './device/platform'
import { settings } from './settings'

/** Host names by which every device reaches only itself. */
export const OWN_MACHINE = ['localhost', '127.0.0.1', '0.0.0.0', '[::1]']

/**
 * Returns the address under which other people can open a page of the web client. Empty if the path doesn't
 * match `pattern`, or if no such address is known: the desktop shell has none, the phone app needs the
 * public one from its build.
 */
export function publicLink(
  path: unknown,
  {
    pattern,
    webHref,
    refusedHosts = [],
  }: {
    /** Has to match the whole path, so that no other address can be shared. */
    pattern: RegExp
    /** Address that the router returns for the path. */
    webHref: string
    /** Hosts that other people can't reach; the phone app then returns no link. */
    refusedHosts?: readonly string[]
  },
) {
  if (typeof path !== 'string' || !pattern.test(path) || isDesktopShell()) return ''
  if (isNativeApp() || location.protocol === 'file:') {
    const client = webAddress(settings.webClientUrl) ?? webAddress(settings.apiBaseUrl)
    return client && !refusedHosts.includes(new URL(client).hostname) ? new URL(path, client).href : ''
  }
  const { origin } = location
  const address = webAddress(origin) && urlOf(webHref || path, origin)
  return address && address.origin === origin ? address.href : ''
}
