import { contextBridge, ipcRenderer } from 'electron'
import type { DesktopBridge } from '../shared/desktopBridge'
import { completeContext, normalizeRoutePath, readGivenContext, routePathOf } from './bridgeContext'
import { isOwnPage } from './pagesArgument'
import { NOTHING_GIVEN } from './quickNavigation'

let given = NOTHING_GIVEN

const desktopBridge: DesktopBridge = {
  isDesktop: true,
  isDesktopShell: true,
  getPlatform: () => process.platform,
  getAppInfo: () => ipcRenderer.invoke('app:get-info'),
  openExternal: (url) => ipcRenderer.invoke('app:open-external', url),
  print: () => ipcRenderer.invoke('app:print'),
  printPreview: () => ipcRenderer.invoke('app:print-preview'),
  syncQuickNavigation,
  setQuickNavigationContext(context) {
    given = readGivenContext(context ?? {}, getCurrentRoutePath())
    return syncQuickNavigation()
  },
  reload: () => ipcRenderer.invoke('app:reload'),
  reloadIgnoringCache: () => ipcRenderer.invoke('app:reload-ignoring-cache'),
}

if (isOwnPage(process.argv, location.href)) {
  contextBridge.exposeInMainWorld('desktopBridge', desktopBridge)
  ipcRenderer.on('app:navigate-route', (_event, path) => navigateToRoute(path))
}

function syncQuickNavigation(): boolean {
  try {
    ipcRenderer.send('app:set-quick-navigation-context', getQuickNavigationContext())
    return true
  } catch (error) {
    console.error('[quick-navigation] 상태 전송 실패:', error)
    return false
  }
}

function getQuickNavigationContext() {
  return completeContext(given, {
    currentPath: getCurrentRoutePath(),
    activeCenter: getStoredValue('active_center'),
    activeRole: getStoredValue('active_role'),
  })
}

function getCurrentRoutePath() {
  return routePathOf(location)
}

function getStoredValue(key: string) {
  return localStorage.getItem(key) || sessionStorage.getItem(key) || ''
}

/** Opens a screen. The client's router follows the address fragment, and each change adds a history entry. */
function navigateToRoute(value: unknown) {
  const path = normalizeRoutePath(value)
  if (path !== getCurrentRoutePath()) location.hash = path
}
