/*
 * Opens a context menu whenever the window's page reports a right click. It joins the clicked spot
 * with the state of the history, lets `contextMenuItems` choose the entries and supplies the
 * actions behind them.
 */
import { clipboard, Menu, type BrowserWindow } from 'electron'
import { contextMenuItems } from './menuItems'
import { openOutside } from './navigation'
import { openPrintPreview } from './printPreview'
import { buildQuickNavigationMenu } from './quickNavigation'
import { goBack, goForward } from './shortcuts'

export function registerContextMenu(window: BrowserWindow) {
  const page = window.webContents
  page.on('context-menu', (_event, spot) => {
    // Read at each click, because what is possible in the history changes between clicks.
    const { navigationHistory: history } = page
    const items = contextMenuItems(
      { ...spot, canGoBack: history.canGoBack(), canGoForward: history.canGoForward() },
      buildQuickNavigationMenu(window),
      {
        openLink: openOutside,
        copyLink: (url) =>
          void clipboard
            .writeText(url)
            .catch((error) => console.error('[context-menu] 주소 복사 실패:', error)),
        goBack: () => goBack(window),
        goForward: () => goForward(window),
        reload: () => page.reload(),
        print: () => void openPrintPreview(window),
      },
    )
    Menu.buildFromTemplate(items).popup({ window })
  })
}
