import { vi } from 'vitest'
import type { LocalServer } from '../local-server/core/server'

/** Everything that the page may be waiting for: the server's responses, and code that is being loaded. */
export const underWay = {
  server: undefined as LocalServer | undefined,

  async done() {
    await this.server?.idle()
    await vi.dynamicImportSettled()
  },
}
