import { watch } from 'vue'
import { useIntervalFn } from '@vueuse/core'

/**
 * Loads data again every `every` milliseconds while `isDue`. The interval doubles each time until `shown` changes. A hidden page
 * waits.
 */
export function usePolling(options: {
  shown: () => unknown
  read: () => unknown
  isDue: () => boolean
  every: number
  /** Longest interval, in milliseconds. */
  longest?: number
}) {
  const { shown, read, isDue, every, longest = 10 * 60_000 } = options
  let wait = every
  let next = 0
  watch(shown, () => ([wait, next] = [every, 0]), { flush: 'sync' })
  useIntervalFn(() => {
    if (document.hidden || Date.now() < next || !isDue()) return
    next = Date.now() + wait
    wait = Math.min(2 * wait, longest)
    read()
  }, every)
}
