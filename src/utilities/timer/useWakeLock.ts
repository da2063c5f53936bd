import { onBeforeUnmount, watch } from 'vue'

/** Keeps the screen on while `isNeeded` returns true and the page is visible. Returns a function that checks this again. */
export function useWakeLock(isNeeded: () => boolean) {
  let held: WakeLockSentinel | undefined
  let isAsking = false
  let isGone = false
  const shouldHold = () => !isGone && isNeeded() && document.visibilityState === 'visible'

  watch(isNeeded, () => void check(), { flush: 'sync' })
  onBeforeUnmount(() => {
    isGone = true
    void check()
  })
  return check

  async function check() {
    if (!shouldHold()) return release()
    if (held || isAsking || !navigator.wakeLock) return
    isAsking = true
    try {
      const lock = await navigator.wakeLock.request('screen')
      lock.addEventListener('release', () => held === lock && (held = undefined))
      held = lock
      if (!shouldHold()) release()
    } catch {
      // Without the lock the screen may turn off, but the timer continues.
    } finally {
      isAsking = false
    }
  }

  function release() {
    held?.release().catch(() => {})
    held = undefined
  }
}
