import { onBeforeUnmount } from 'vue'
import { useEventListener } from '@vueuse/core'

/**
 * Limits printing to the page's print sheet by setting `attribute` on the body (see print.css). Also applies when printing
 * starts from the browser's menu, as long as `isPrintable` returns true.
 */
export function usePrintSheet(attribute: string, isPrintable: () => boolean = () => true) {
  useEventListener(window, 'beforeprint', mark)
  useEventListener(window, 'afterprint', unmark)
  onBeforeUnmount(unmark)
  return { print }

  /** Returns false if the print dialog can't open. */
  function print() {
    mark()
    try {
      window.print()
      return true
    } catch {
      unmark()
      return false
    }
  }

  function mark() {
    if (isPrintable()) document.body.setAttribute(attribute, 'true')
  }
  function unmark() {
    document.body.removeAttribute(attribute)
  }
}
