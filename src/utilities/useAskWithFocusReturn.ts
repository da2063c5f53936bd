import { nextTick } from 'vue'
import { useAsk, type Question } from '@/core/overlay/ask'

/** Confirmations that return their answer after the dialog has closed, so that the next step can set the focus. */
export function useAskWithFocusReturn() {
  const askNow = useAsk()
  let opener: Element | null = null
  return { ask, returnFocus }

  function ask(question: Question) {
    opener = document.activeElement
    return askNow({ dismissOutside: false, late: true, ...question })
  }

  /** Focuses the element that opened the dialog. Returns false if it is no longer on the page. */
  async function returnFocus() {
    await nextTick()
    if (!opener?.isConnected || opener === document.body) return false
    ;(opener as HTMLElement).focus()
    return true
  }
}
