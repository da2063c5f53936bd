import { APP_ORIGIN, isAppUrl } from './appProtocol'

/** Where the window's pages come from: the bundle, or in development a server on this machine. */
export interface PageSource {
  packaged: boolean
  start: string
}

export const pageSource = (packaged: boolean, developmentServer: string): PageSource => ({
  packaged,
  // Without a path some parsers read an empty one, which names no page.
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

/** Whether the main window may go to an address by itself. */
export const isInternalUrl = (url: string, source: PageSource) =>
  isClientPage(url, source) || (source.packaged && isLocalFile(url))

/** A file address with a host would reach out to another machine and hand it the user's credentials. */
function isLocalFile(url: string): boolean {
  if (!URL.canParse(url)) return false
  const { protocol, host, pathname } = new URL(url)
  return protocol === 'file:' && !host && !pathname.startsWith('//')
}
