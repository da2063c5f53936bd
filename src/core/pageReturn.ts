import { useEventListener } from '@vueuse/core'

/**
 * Calls back when somebody comes back to this page from another window or tab, and when the network comes back: a device that wakes up
 * shows the page before it is connected. One return may call twice.
 */
export function onPageReturn(returned: () => unknown) {
  const comeBack = () => void (document.hidden || returned())
  useEventListener(window, ['focus', 'online'], comeBack)
  useEventListener(document, 'visibilitychange', comeBack)
}
