import { onScopeDispose, ref } from 'vue'
import { useEventListener } from '@vueuse/core'

/** Requests full screen. Browsers allow it only after a click or key press, so the next one tries again after a refusal. */
export function useKioskFullscreen(isWanted: boolean) {
  const hasFailed = ref(false)
  let isOurs = false
  if (isWanted) {
    void request()
    const stop = useEventListener(
      window,
      'pointerup',
      () => {
        if (!hasFailed.value) return
        stop()
        void request()
      },
      true,
    )
  }
  onScopeDispose(() => {
    if (isOurs && document.fullscreenElement) document.exitFullscreen().catch(() => {})
  })
  return { hasFailed, request }

  async function request() {
    hasFailed.value = false
    if (document.fullscreenElement) return
    try {
      await document.documentElement.requestFullscreen()
      isOurs = true
    } catch {
      hasFailed.value = true
    }
  }
}
