import type { BrowserWindow, Input } from 'electron'

export const ZOOM_MIN = -2
export const ZOOM_MAX = 3
export const ZOOM_STEP = 0.5

export type Shortcut =
  | 'print'
  | 'reload'
  | 'reloadIgnoringCache'
  | 'resetZoom'
  | 'zoomIn'
  | 'zoomOut'
  | 'fullScreen'
type KeyPress = Pick<Input, 'type' | 'key' | 'code' | 'isAutoRepeat' | 'control' | 'meta' | 'alt' | 'shift'>

/** Returns the shell's action for a key, or undefined if the key belongs to the page. The order of the rules matters. */
export function shortcutOf(press: KeyPress): Shortcut | undefined {
  if (press.type !== 'keyDown' || press.isAutoRepeat) return undefined
  const key = press.key.trim().toLowerCase()
  const code = press.code.trim().toLowerCase()
  const command = press.control || press.meta
  const { alt, shift } = press

  if (command && !alt && !shift && key === 'p') return 'print'
  if (command && shift && key === 'r') return 'reloadIgnoringCache'
  if (key === 'f5' || code === 'f5' || (command && !shift && key === 'r')) return 'reload'
  if (command && !alt && !shift && (key === '0' || code === 'numpad0')) return 'resetZoom'
  if (command && !alt && (key === '+' || key === '=' || code === 'numpadadd')) return 'zoomIn'
  if (command && !alt && (key === '-' || code === 'numpadsubtract')) return 'zoomOut'
  if (key === 'f11' || code === 'f11') return 'fullScreen'
  return undefined
}

/** Handles the shell's keys and keeps them from the page. */
export function registerKeyboardShortcuts(window: BrowserWindow, openPrintPreview: () => void) {
  const page = window.webContents
  const actions: Record<Shortcut, () => void> = {
    print: openPrintPreview,
    reload: () => page.reload(),
    reloadIgnoringCache: () => page.reloadIgnoringCache(),
    resetZoom: () => resetZoom(window),
    zoomIn: () => changeZoom(window, ZOOM_STEP),
    zoomOut: () => changeZoom(window, -ZOOM_STEP),
    fullScreen: () => window.setFullScreen(!window.isFullScreen()),
  }
  page.on('before-input-event', (event, input) => {
    const shortcut = shortcutOf(input)
    if (!shortcut) return
    event.preventDefault()
    actions[shortcut]()
  })
}

/** The side buttons of a mouse step through the screens. */
export function registerMouseNavigation(window: BrowserWindow) {
  window.on('app-command', (_event, command) => {
    if (command === 'browser-backward') goBack(window)
    else if (command === 'browser-forward') goForward(window)
  })
}

export function changeZoom({ webContents: page }: BrowserWindow, amount: number) {
  if (page.isDestroyed()) return
  page.setZoomLevel(Math.min(ZOOM_MAX, Math.max(ZOOM_MIN, page.getZoomLevel() + amount)))
}

export function resetZoom({ webContents: page }: BrowserWindow) {
  if (!page.isDestroyed()) page.setZoomLevel(0)
}

export function goBack({ webContents: { navigationHistory } }: BrowserWindow) {
  if (navigationHistory.canGoBack()) navigationHistory.goBack()
}

export function goForward({ webContents: { navigationHistory } }: BrowserWindow) {
  if (navigationHistory.canGoForward()) navigationHistory.goForward()
}
