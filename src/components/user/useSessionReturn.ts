import { onScopeDispose, ref } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { useTimeoutFn } from '@vueuse/core'
import { onPageReturn } from '@/core/pageReturn'
import { isOnTheWayOut, restoreSession } from '@/core/session/session'

const LONGEST_PAUSE_MS = 30_000

/**
 * Leaves the sign-in page without a password if the session is still valid and only the server couldn't be reached.
 * `isWaiting` is true until the server answers or `stop` is called.
 */
export function useSessionReturn() {
  const route = useRoute()
  const router = useRouter()
  const isWaiting = ref(false)
  let isStopped = isOnTheWayOut()
  let pause = 1_000
  const timer = useTimeoutFn(tryAgain, () => pause, { immediate: false })
  onPageReturn(() => isWaiting.value && tryAgain())
  onScopeDispose(stop)
  void tryAgain()

  return { isWaiting, stop }

  function stop() {
    isStopped = true
    isWaiting.value = false
    timer.stop()
  }

  async function tryAgain() {
    const status = await restoreSession()
    if (isStopped) return
    isWaiting.value = status === 'unavailable'
    if (isWaiting.value) {
      timer.start()
      pause = Math.min(2 * pause, LONGEST_PAUSE_MS)
    } else if (status === 'authenticated') {
      const { path, query } = route
      // Open the sign-in page again: for a signed-in user, it redirects to the page in its address.
      await router.replace(Object.keys(query).length ? { path, query, force: true } : '/')
    }
  }
}
