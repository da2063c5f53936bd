import { shell, type BrowserWindow } from 'electron'
import { isAllowedExternalUrl, isInternalUrl, type PageSource } from './addresses'

/** Hands an address to the browser, the mail program or the telephone, without waiting for it; other kinds are dropped. */
export function openOutside(url: string) {
  if (isAllowedExternalUrl(url)) void shell.openExternal(url).catch(() => {})
}

/** Opens links to new windows outside the application. */
export function registerWindowOpenHandler(window: BrowserWindow) {
  window.webContents.setWindowOpenHandler(({ url }) => {
    openOutside(url)
    return { action: 'deny' }
  })
}

/**
 * Keeps a window on the client's pages and opens other links outside. Without `source`, the window can't
 * leave its first page. Frames inside the page may load anything.
 */
export function registerNavigationGuard(window: BrowserWindow, source?: PageSource) {
  window.webContents.on('will-navigate', (event) => {
    if (source && isInternalUrl(event.url, source)) return
    event.preventDefault()
    openOutside(event.url)
  })
}
