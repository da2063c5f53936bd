import { urlOf, webAddress } from '@/utils/links'
import { isDesktopShell, isNativeApp } from './device/platform'
import { settings } from './settings'

/** Under these names every device finds only itself. */
export const OWN_MACHINE = ['localhost', '127.0.0.1', '0.0.0.0', '[::1]']

/**
 * The address under which other people open a page of the web client. Empty when the path isn't of the `pattern`, and where no
 * such address is known: the desktop shell has none, the phone app needs the public one from its build.
 */
export function publicLink(
  path: unknown,
  {
    pattern,
    webHref,
    refusedHosts = [],
  }: {
    /** Of the whole path, so that nothing else can be handed on. */
    pattern: RegExp
    /** What the router makes of the path. */
    webHref: string
    /** Where the phone app has no address for others. */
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
