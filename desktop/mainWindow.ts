/*
 * Creates the client's window and attaches its shortcuts, menu, navigation rules and question
 * about unsaved input. These are registered before the first address is loaded, so they already
 * apply to that load. The window is created hidden and shown when it has something to paint or
 * when loading has failed.
 */
import { BrowserWindow, dialog } from 'electron'
import type { PageSource } from './addresses'
import { registerContextMenu } from './contextMenu'
import { APP_ICON, PAGE_BRIDGE } from './files'
import { registerNavigationGuard, registerWindowOpenHandler } from './navigation'
import { pagesArgument } from './pagesArgument'
import { openPrintPreview } from './printPreview'
import { forgetQuickNavigationContext } from './quickNavigation'
import { registerKeyboardShortcuts, registerMouseNavigation } from './shortcuts'
import { askBeforeInputIsLost } from './unsavedInput'

let mainWindow: BrowserWindow | undefined
export const getMainWindow = () => mainWindow

/** Opens the client's window. Resolves when its first page has loaded or failed to load. */
export async function createMainWindow(source: PageSource) {
  const window = new BrowserWindow({
    width: 1440,
    height: 900,
    minWidth: 1024,
    minHeight: 700,
    show: false,
    autoHideMenuBar: true,
    title: '오르베나',
    backgroundColor: '#faf9fd',
    icon: APP_ICON,
    webPreferences: {
      preload: PAGE_BRIDGE,
      additionalArguments: [pagesArgument(source.start)],
      sandbox: true,
      contextIsolation: true,
      nodeIntegration: false,
    },
  })
  mainWindow = window
  registerKeyboardShortcuts(window, () => void openPrintPreview(window))
  registerMouseNavigation(window)
  registerContextMenu(window)
  registerWindowOpenHandler(window)
  registerNavigationGuard(window, source)
  askBeforeInputIsLost(window, (owner, question) => dialog.showMessageBoxSync(owner, question))

  // The id can't be read after the window has closed.
  const pageId = window.webContents.id
  window.once('ready-to-show', () => window.show())
  window.once('closed', () => {
    forgetQuickNavigationContext(pageId)
    // Another window may have become the main one since, and must not be forgotten with this one.
    if (mainWindow === window) mainWindow = undefined
  })

  try {
    await window.loadURL(source.start)
  } catch (error) {
    console.error('[main-window] 첫 화면을 열지 못했습니다:', error)
    // After a failed load 'ready-to-show' can't be relied on, so the window is shown here. It may
    // have been closed while loading, and Electron throws when a destroyed window is used.
    if (!window.isDestroyed()) window.show()
  }
}
