import { APP_ORIGIN, isAppUrl } from './appProtocol'

/** The source of the window's pages: the packaged bundle, or a local server in development. */
export interface PageSource {
  packaged: boolean
  start: string
}

export const pageSource = (packaged: boolean, developmentServer: string): PageSource => ({
  packaged,
  // Include the file name: some URL parsers give "orvena://app" an empty path, which belongs to no page.
  start: packaged ? `${APP_ORIGIN}/index.html` : developmentServer,
})

const OUTSIDE = ['http:', 'https:', 'mailto:', 'tel:']

/** Whether the operating system may be asked to open an address. */
export const isAllowedExternalUrl = (url: string) =>
  URL.canParse(url) && OUTSIDE.includes(new URL(url).protocol)

/** Whether an address shows a page of the client, which alone may talk to the shell. */
export function isClientPage(url: string, source: PageSource): boolean {
  if (source.packaged) return isAppUrl(url)
  return URL.canParse(url) && new URL(url).origin === new URL(source.start).origin
}

/** Tells whether a page may navigate the main window to an address. */
export const isInternalUrl = (url: string, source: PageSource) =>
  isClientPage(url, source) || (source.packaged && isLocalFile(url))

/**
 * Whether an address is a file on this machine. A file address with a host would connect to another
 * machine and send it the user's credentials.
 */
function isLocalFile(url: string): boolean {
  if (!URL.canParse(url)) return false
  const { protocol, host, pathname } = new URL(url)
  return protocol === 'file:' && !host && !pathname.startsWith('//')
}
