import { onScopeDispose, readonly, ref, watch } from 'vue'
import { useRouter, type RouteLocationRaw } from 'vue-router'

/**
 * Opens the full page from a quick view. `target` returns nothing while that page may not be opened. `close` runs
 * after the page has opened, so that the quick view can show a failure.
 */
export function useQuickViewNavigation(target: () => RouteLocationRaw | undefined, close: () => void) {
  const router = useRouter()
  const navigating = ref(false)
  const navigationError = ref('')
  let generation = 0

  watch(
    () => JSON.stringify(target()),
    () => {
      generation++
      navigating.value = false
      navigationError.value = ''
    },
    { flush: 'sync' },
  )
  onScopeDispose(() => generation++)
  return { navigating: readonly(navigating), navigationError: readonly(navigationError), goDetail }

  async function goDetail() {
    const location = target()
    if (!location || navigating.value) return
    const started = ++generation
    navigating.value = true
    navigationError.value = ''
    const arrived = await visit(location)
    if (started !== generation) return
    navigating.value = false
    if (arrived) close()
    else navigationError.value = '상세 화면으로 이동하지 못했습니다. 다시 시도해 주세요.'
  }

  /** Opens the page and returns whether that succeeded. Compares the address, because a guard may redirect without an error. */
  async function visit(location: RouteLocationRaw) {
    try {
      const { fullPath } = router.resolve(location)
      await router.push(location)
      return router.currentRoute.value.fullPath === fullPath
    } catch {
      return false
    }
  }
}
