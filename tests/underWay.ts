import { vi } from 'vitest'
import type { LocalServer } from '../local-server/core/server'

/** What the page may be waiting for: the server that answers it, and parts of it that are still being loaded. */
export const underWay = {
  server: undefined as LocalServer | undefined,

  async done() {
    await this.server?.idle()
    await vi.dynamicImportSettled()
  },
}
