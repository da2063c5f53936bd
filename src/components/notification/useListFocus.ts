import { nextTick, watch } from 'vue'
import { useEventListener } from '@vueuse/core'

const isLost = () => document.activeElement === document.body

/**
 * Rows of a list that refreshes itself go while somebody is working with them. Then the focus goes to what else the row
 * offers, else to the list, and not to the top of the page.
 */
export function useListFocus(list: () => HTMLElement | null | undefined, rows: () => unknown) {
  let row: Element | null = null
  useEventListener(list, 'focusin', ({ target }) => (row = (target as Element).closest('tr, article')))
  watch(rows, async () => {
    if (!list()?.contains(document.activeElement)) return
    await nextTick()
    recover()
  })
  return { recover }

  /** Also for dialogs, whose opener may have gone meanwhile. */
  function recover() {
    if (!isLost()) return
    const menu = row?.isConnected && row.querySelector<HTMLElement>('[aria-label="작업 더보기"]')
    const target = menu || list()
    target?.focus({ preventScroll: true })
  }
}
