import { EventEmitter } from 'node:events'
import { readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { endBrowser, on, startBrowser } from './browser'
import { Decision } from './decision'
import { Window } from './window'

class Application extends EventEmitter {
  readonly isPackaged = process.env.ORVENA_PACKAGED === '1'
  #isQuitting = false

  async whenReady() {
    for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => this.quit())
    await startBrowser(() => this.quit())
    on('Target.targetDestroyed', ({ targetId }) => void this.#windowClosed(targetId))
  }
  getVersion(): string {
    const folder = join(dirname(process.argv[1]!), '..')
    return JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8')).version
  }

  quit() {
    if (this.#isQuitting) return
    this.#isQuitting = true
    this.emit('before-quit', new Decision())
    for (const window of Window.getAllWindows()) window.closed()
    this.emit('will-quit', new Decision())
    void endBrowser().then(() => process.exit())
  }

  async #windowClosed(targetId: string) {
    for (const window of Window.getAllWindows())
      if ((await window.webContents.targetId) === targetId) window.closed()
    if (!this.#isQuitting && Window.getAllWindows().length === 0) this.emit('window-all-closed')
  }
}
export const app = new Application()
