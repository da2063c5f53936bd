import { vi } from 'vitest'
import type { LocalServer } from '../local-server/core/server'

/**
 * Waits for everything that the page may be waiting for: responses of the server, and code that is being
 * loaded.
 */
export const underWay = {
  server: undefined as LocalServer | undefined,

  async done() {
    await this.server?.idle()
    await vi.dynamicImportSettled()
  },
}
