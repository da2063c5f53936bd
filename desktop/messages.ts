/*
 * Registers what the client's page can ask of the shell. Handlers passed to `answer` share one
 * check of the sender and receive the window that asked. The quick navigation context needs no
 * reply, so it is an ordinary listener that makes the same check itself.
 */
import { app, BrowserWindow, ipcMain, shell, type IpcMainEvent, type IpcMainInvokeEvent } from 'electron'
import type { AppInfo } from '../shared/desktopBridge'
import { isAllowedExternalUrl, isClientPage, type PageSource } from './addresses'
import { getMainWindow } from './mainWindow'
import { closePrintPreview, openPrintPreview } from './printPreview'
import { hasOpenScreens, setQuickNavigationContext } from './quickNavigation'

/** Answers messages from the client's page. Those from frames inside it and from other pages are refused. */
export function registerMessages(source: PageSource) {
  answer('app:get-info', (): AppInfo => ({
    name: '오르베나',
    version: app.getVersion(),
    platform: process.platform,
  }))
  answer('app:open-external', async (_window, url) => {
    if (typeof url !== 'string' || !isAllowedExternalUrl(url)) throw new Error('허용되지 않은 주소입니다.')
    await shell.openExternal(url)
    return true
  })
  answer('app:print', openPrintPreview)
  answer('app:print-preview', openPrintPreview)
  answer('app:reload', (window) => {
    window?.webContents.reload()
    return true
  })
  answer('app:reload-ignoring-cache', (window) => {
    window?.webContents.reloadIgnoringCache()
    return true
  })
  ipcMain.on('app:set-quick-navigation-context', (event, context) => {
    if (!isFromClient(event)) return
    // Must be read before the new context is stored. Only the change from some open screens to
    // none closes the preview.
    const hadScreens = hasOpenScreens(event.sender)
    setQuickNavigationContext(event.sender, context)
    if (hadScreens && !hasOpenScreens(event.sender)) closePrintPreview()
  })

  function answer(channel: string, reply: (window: BrowserWindow | undefined, value: unknown) => unknown) {
    ipcMain.handle(channel, (event, value: unknown) => {
      if (!isFromClient(event)) throw new Error('허용되지 않은 요청입니다.')
      // A sender without a window falls back to the main one, which can be undefined too, hence
      // the `?.` in the handlers.
      return reply(BrowserWindow.fromWebContents(event.sender) ?? getMainWindow(), value)
    })
  }

  function isFromClient({ senderFrame }: IpcMainEvent | IpcMainInvokeEvent) {
    // Electron gives null when the sending frame is already gone.
    return senderFrame !== null && senderFrame.parent === null && isClientPage(senderFrame.url, source)
  }
}
