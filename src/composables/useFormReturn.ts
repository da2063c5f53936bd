import { onScopeDispose, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { useRoute, useRouter, type RouteLocationRaw } from 'vue-router'

/** The back action of a form: to the page it was opened from, if that belongs to the same centre, else to `fallback`. */
export function useFormReturn(fallback: MaybeRefOrGetter<RouteLocationRaw>) {
  const route = useRoute()
  const router = useRouter()
  let origin: string | undefined
  let isReturning = false
  watch(() => route.path, rememberOrigin, { immediate: true })
  const stay = () => void (isReturning = false)
  // Allow another click if the user has chosen to stay or the previous page has failed to load.
  const stops = [router.afterEach(stay), router.onError(stay)]
  onScopeDispose(() => stops.forEach((stop) => stop()))
  return goBack

  function previousEntry() {
    const { back } = router.options.history.state
    return typeof back === 'string' && back.startsWith('/') ? back : undefined
  }

  function rememberOrigin() {
    const previous = previousEntry()
    const target = previous && router.resolve(previous)
    const isSameCenter = target && target.params.code === route.params.code && target.path !== route.path
    origin = isSameCenter ? previous : undefined
  }

  function goBack() {
    // Ignore a second click while the previous page opens: it would go back one page further.
    if (isReturning) return
    isReturning = true
    if (origin && previousEntry() === origin) return router.back()
    return router.push(origin ?? toValue(fallback))
  }
}
