import { shell, type BrowserWindow } from 'electron'
import { isAllowedExternalUrl, isInternalUrl, type PageSource } from './addresses'

/** Hands an address to the browser, the mail program or the telephone, without waiting for it; other kinds are dropped. */
export function openOutside(url: string) {
  if (isAllowedExternalUrl(url)) void shell.openExternal(url).catch(() => {})
}

/** A page never gets a second window. */
export function registerWindowOpenHandler(window: BrowserWindow) {
  window.webContents.setWindowOpenHandler(({ url }) => {
    openOutside(url)
    return { action: 'deny' }
  })
}

/** The window shows the client and nothing else, or without a source only what it was opened with; frames inside a page load what they like. */
export function registerNavigationGuard(window: BrowserWindow, source?: PageSource) {
  window.webContents.on('will-navigate', (event) => {
    if (source && isInternalUrl(event.url, source)) return
    event.preventDefault()
    openOutside(event.url)
  })
}
