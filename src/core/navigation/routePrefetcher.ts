import type { RouteLocationRaw, RouteLocationResolved, RouteRecordNormalized } from 'vue-router'

interface PrefetcherOptions {
  resolve: (target: RouteLocationRaw) => Pick<RouteLocationResolved, 'matched'>
  allowed: () => boolean
  delay?: number
  /** Loaders of the code that screens load after opening. */
  behind?: Loader[]
}
type Loader = () => Promise<unknown>

/** Loads the code of a screen while the pointer rests on its link, so that it opens at once. */
export function createRoutePrefetcher({ resolve, allowed, delay = 100, behind = [] }: PrefetcherOptions) {
  const loaded = new Set<Loader>()
  let waiting: RouteLocationRaw | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  let isLoading = false
  let isDisposed = false
  return { prepare, cancel, dispose }

  function prepare(target: RouteLocationRaw) {
    cancel()
    if (isDisposed || !allowed()) return
    waiting = target
    if (!isLoading) timer = setTimeout(load, delay)
  }
  function cancel() {
    clearTimeout(timer)
    waiting = undefined
  }
  function dispose() {
    isDisposed = true
    cancel()
  }

  async function load() {
    const target = waiting
    if (!target) return
    waiting = undefined
    isLoading = true
    for (const loader of [...resolve(target).matched.map(lazyLoader), ...behind]) {
      if (isDisposed || !allowed()) break
      if (!loader || loaded.has(loader)) continue
      loaded.add(loader)
      // Ignore a failure: opening the screen loads it again and reports it.
      await loader().catch(() => {})
    }
    isLoading = false
    if (waiting && !isDisposed) timer = setTimeout(load, delay)
  }
}

/** Returns a screen's loader; `undefined` once the router has replaced it by the loaded component. */
function lazyLoader({ components }: RouteRecordNormalized): Loader | undefined {
  const component = components?.default
  const isLazy =
    typeof component === 'function' && !('displayName' in component) && !('__vccOpts' in component)
  return isLazy ? (component as Loader) : undefined
}

/** Whether loading ahead would cost the user neither time nor money on this connection. */
export function isFreeConnection(): boolean {
  const { connection } = navigator as Navigator & {
    connection?: { saveData?: boolean; effectiveType?: string }
  }
  const isSlow = ['slow-2g', '2g', '3g'].includes(connection?.effectiveType ?? '')
  return navigator.onLine !== false && !connection?.saveData && !isSlow
}
