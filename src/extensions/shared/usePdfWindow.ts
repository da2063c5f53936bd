import { onScopeDispose } from 'vue'
import { isNativeApp } from '@/core/device/platform'
import { openOutsideWindow, type OutsideWindow } from '@/core/outsideWindow'
import { saveExtensionFile } from './extensionClient'

const FIVE_MINUTES = 300_000

/**
 * Shows a PDF in a new window for printing. Browsers allow a new window only during the click, so `open`
 * opens an empty one, which is closed if no file comes. If no window opens, the file is saved. `lifetime`:
 * milliseconds for which the window can be reloaded.
 */
export function usePdfWindow({ lifetime = FIVE_MINUTES } = {}) {
  let waiting: OutsideWindow | undefined
  onScopeDispose(close)
  return { open, close, show }

  function open() {
    close()
    try {
      waiting = isNativeApp() ? undefined : openOutsideWindow()
    } catch {
      waiting = undefined
    }
  }

  /** Closes the window only while it is empty. */
  function close() {
    waiting?.close()
    waiting = undefined
  }

  async function show(file: Blob, name: string) {
    const target = waiting
    waiting = undefined
    // Always use the PDF type: an HTML file would run with the app's own rights.
    const address = URL.createObjectURL(new Blob([file], { type: 'application/pdf' }))
    const isShown = !!target?.show(address)
    setTimeout(() => URL.revokeObjectURL(address), isShown ? lifetime : 0)
    if (!isShown) await saveExtensionFile(file, name)
  }
}
