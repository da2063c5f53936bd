/*
 * Gives a browser window the interface of Electron's, around one `Page`. Commands wait for the
 * page's target id and are sent without the caller waiting, while the state that callers can query
 * changes at once. A window is listed in `windows` from its construction until `closed` runs.
 */
import type * as Electron from 'electron'
import { EventEmitter } from 'node:events'
import { send } from './browser'
import { Decision } from './decision'
import { Page } from './page'

type State = 'normal' | 'minimized' | 'fullscreen'
const windows = new Set<Window>()

export class Window extends EventEmitter {
  readonly webContents: Page
  #isDestroyed = false
  #state: State = 'normal'

  constructor(options: Electron.BrowserWindowConstructorOptions = {}) {
    super()
    this.webContents = new Page(options)
    this.webContents.once('did-finish-load', () => this.emit('ready-to-show'))
    this.webContents.on('app-command', (command) => this.emit('app-command', new Decision(), command))
    windows.add(this)
    const parent = options.parent as unknown as Window | undefined
    // A window with a parent closes together with it.
    parent?.once('closed', () => this.destroy())
  }

  static getAllWindows = () => [...windows]
  static fromWebContents = (page: Page) => [...windows].find((window) => window.webContents === page) ?? null

  loadURL = (url: string) => this.webContents.loadURL(url)
  // Chromium shows its windows at once, and only ever without a menu.
  show() {}
  removeMenu() {}
  focus() {
    this.#tell('Target.activateTarget', (targetId) => ({ targetId }))
  }
  minimize() {
    this.#setState('minimized')
  }
  restore() {
    this.#setState('normal')
  }
  isMinimized = () => this.#state === 'minimized'
  setFullScreen(isFull: boolean) {
    this.#setState(isFull ? 'fullscreen' : 'normal')
  }
  isFullScreen = () => this.#state === 'fullscreen'

  destroy() {
    this.#tell('Target.closeTarget', (targetId) => ({ targetId }))
    // Doesn't wait for the browser, so `isDestroyed` is already true when this returns.
    this.closed()
  }
  isDestroyed = () => this.#isDestroyed
  closed() {
    // Makes repeated calls harmless: 'closed' is emitted once. The window leaves the set before
    // that, so a listener that counts windows no longer finds it.
    if (this.#isDestroyed) return
    this.#isDestroyed = true
    this.webContents.destroyed()
    windows.delete(this)
    this.emit('closed')
  }

  #setState(windowState: State) {
    this.#state = windowState
    void this.#bounds({ windowState }).catch(() => {})
  }
  async #bounds(bounds: object) {
    const targetId = await this.webContents.targetId
    // Bounds belong to the browser's window, which has an id of its own, apart from the target's.
    const { windowId } = await send('Browser.getWindowForTarget', { targetId })
    await send('Browser.setWindowBounds', { windowId, bounds })
  }
  #tell(method: string, params: (targetId: string) => object) {
    this.webContents.targetId.then((targetId) => send(method, params(targetId))).catch(() => {})
  }
}
