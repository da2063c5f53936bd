import { nextTick } from 'vue'
import { useAsk, type Question } from '@/core/overlay/ask'

/** Questions whose answer takes effect once they have gone, so that what follows finds the focus free. */
export function useLateAnswer() {
  const askNow = useAsk()
  let opener: Element | null = null
  return { ask, returnFocus }

  function ask(question: Question) {
    opener = document.activeElement
    return askNow({ dismissOutside: false, late: true, ...question })
  }

  /** To the element that opened the question; false when it is no longer on the page. */
  async function returnFocus() {
    await nextTick()
    if (!opener?.isConnected || opener === document.body) return false
    ;(opener as HTMLElement).focus()
    return true
  }
}
