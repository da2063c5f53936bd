import type { RouteLocationRaw, RouteLocationResolved, RouteRecordNormalized } from 'vue-router'

interface PrefetcherOptions {
  resolve: (target: RouteLocationRaw) => Pick<RouteLocationResolved, 'matched'>
  allowed: () => boolean
  delay?: number
  /** What the screens load by themselves once they are open. */
  behind?: Loader[]
}
type Loader = () => Promise<unknown>

/** Fetches the code of a screen on which the pointer rests, so that it opens at once. */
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
      // Opening the screen loads it again and tells of a failure.
      await loader().catch(() => {})
    }
    isLoading = false
    if (waiting && !isDisposed) timer = setTimeout(load, delay)
  }
}

/** The router puts the component itself in the loader's place once it has loaded it. */
function lazyLoader({ components }: RouteRecordNormalized): Loader | undefined {
  const component = components?.default
  const isLazy =
    typeof component === 'function' && !('displayName' in component) && !('__vccOpts' in component)
  return isLazy ? (component as Loader) : undefined
}

/** Nothing is fetched ahead on connections where it would cost the user time or money. */
export function isFreeConnection(browser: Navigator = navigator): boolean {
  const { connection } = browser as Navigator & {
    connection?: { saveData?: boolean; effectiveType?: string }
  }
  const isSlow = ['slow-2g', '2g', '3g'].includes(connection?.effectiveType ?? '')
  return browser.onLine !== false && !connection?.saveData && !isSlow
}
