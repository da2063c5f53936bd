import { nextTick, watch } from 'vue'
import { useEventListener } from '@vueuse/core'

const isLost = () => document.activeElement === document.body

/**
 * Restores the focus when a list that refreshes itself removes the focused element: to the row's menu, otherwise to
 * the list.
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

  /** Call this after a dialog has closed as well: the button that opened it may have been removed. */
  function recover() {
    if (!isLost()) return
    const menu = row?.isConnected && row.querySelector<HTMLElement>('[aria-label="작업 더보기"]')
    const target = menu || list()
    target?.focus({ preventScroll: true })
  }
}
