import { useEventListener } from '@vueuse/core'

/** Calls back whenever somebody comes back to this page from another window or tab; one return may call twice. */
export function onPageReturn(returned: () => unknown) {
  const comeBack = () => void (document.hidden || returned())
  useEventListener(window, 'focus', comeBack)
  useEventListener(document, 'visibilitychange', comeBack)
}
