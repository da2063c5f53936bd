import { onScopeDispose, watch } from 'vue'
import { useEventListener } from '@vueuse/core'

const PAUSE = 15_000

/**
 * Calls `look` every 15 seconds and when the user returns to the page. While the page is hidden or offline, or
 * `isFree` returns `false`, it makes no calls and cancels a running one. `look` reports its failures itself.
 */
export function useInvoicePolling(isFree: () => boolean, look: (signal: AbortSignal) => Promise<void>) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let current: AbortController | undefined

  watch(isFree, waitAnew, { immediate: true, flush: 'sync' })
  useEventListener(document, 'visibilitychange', follow)
  useEventListener(window, ['focus', 'online', 'offline'], follow)
  onScopeDispose(stop)

  function mayLook() {
    return isFree() && !document.hidden && navigator.onLine !== false
  }

  function stop() {
    clearTimeout(timer)
    current?.abort()
    current = undefined
  }

  function waitAnew() {
    stop()
    if (mayLook()) timer = setTimeout(run, PAUSE)
  }

  function follow() {
    if (mayLook()) void run()
    else stop()
  }

  async function run() {
    if (current || !mayLook()) return
    clearTimeout(timer)
    const own = (current = new AbortController())
    await look(own.signal)
    if (current === own) waitAnew()
  }
}
