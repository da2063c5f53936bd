import { isNativeApp } from './platform'

/**
 * Lets the phone rotate its screen while a page fills it for an audience. Calls to the native side never
 * overlap, and a burst of changes ends in one call with the final value.
 */
export function createPresentationLock(options: {
  native: boolean
  setPresentation: (enabled: boolean) => Promise<unknown>
  onError: (error: unknown) => void
}) {
  const holders = new Set<symbol>()
  let queue: Promise<boolean> = Promise.resolve(false)
  let newest = 0
  let accepted: boolean | undefined
  return { sync, acquirePresentation }

  /** `force` sends the value even if it seems unchanged. */
  function sync(force = false): Promise<boolean> {
    if (!options.native) return Promise.resolve(false)
    const mine = ++newest
    const wanted = holders.size > 0
    return (queue = queue.then(() => send(mine, wanted, force)))
  }

  async function send(mine: number, wanted: boolean, force: boolean) {
    if (mine !== newest) return false
    if (!force && wanted === accepted) return true
    try {
      await options.setPresentation(wanted)
      accepted = wanted
      return true
    } catch (error) {
      accepted = undefined
      options.onError(error)
      return false
    }
  }

  function acquirePresentation(): () => Promise<boolean> {
    if (!options.native) return () => Promise.resolve(false)
    const holder = Symbol('presentation')
    holders.add(holder)
    void sync()
    return () => (holders.delete(holder) ? sync() : queue)
  }
}

export const presentationLock = createPresentationLock({
  native: isNativeApp(),
  async setPresentation(enabled) {
    const { orientation } = await import('./phoneApp/ownPlugins')
    await orientation.setPresentation({ enabled })
  },
  onError: () => console.warn('[orientation] 화면 회전 설정을 적용하지 못했습니다.'),
})
