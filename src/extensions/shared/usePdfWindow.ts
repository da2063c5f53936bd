import { onScopeDispose } from 'vue'
import { isNativeApp } from '@/core/device/platform'
import { openOutsideWindow, type OutsideWindow } from '@/core/outsideWindow'
import { saveExtensionFile } from './extensionClient'

const FIVE_MINUTES = 300_000

/**
 * Shows a PDF in a window of its own, to be printed there. A browser opens one only at the click, so it waits empty for the
 * file, and goes when none comes. Where no window opens, the file is saved. `lifetime` is how long the window can be reloaded.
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

  /** Only while it waits: what it shows already is the user's. */
  function close() {
    waiting?.close()
    waiting = undefined
  }

  async function show(file: Blob, name: string) {
    const target = waiting
    waiting = undefined
    // Whatever the file says of itself, it is shown as a PDF: a page would run as one of ours.
    const address = URL.createObjectURL(new Blob([file], { type: 'application/pdf' }))
    const isShown = !!target?.show(address)
    setTimeout(() => URL.revokeObjectURL(address), isShown ? lifetime : 0)
    if (!isShown) await saveExtensionFile(file, name)
  }
}
