import { onBeforeUnmount } from 'vue'
import { useEventListener } from '@vueuse/core'

/**
 * While the body carries the attribute, a printout holds only the page's print sheet (see print.css). It is set for
 * every print of the page, also one started from the browser's own menu, as long as `isPrintable`.
 */
export function usePrintSheet(attribute: string, isPrintable: () => boolean = () => true) {
  useEventListener(window, 'beforeprint', mark)
  useEventListener(window, 'afterprint', unmark)
  onBeforeUnmount(unmark)
  return { print }

  /** False when the print dialog cannot open. */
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
