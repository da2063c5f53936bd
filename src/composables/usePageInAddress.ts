import { ref, watch } from 'vue'
import { useRoute, useRouter, type RouteLocationRaw } from 'vue-router'
import { useListViewReset } from './useListViewState'

/**
 * The page number of a list that keeps it in the address, as `?page=3`; what is no page number counts as the first. Setting
 * it takes effect at once, and the address follows.
 */
export function usePageInAddress() {
  const route = useRoute()
  const router = useRouter()
  const forgetList = useListViewReset()
  const ownPath = route.path
  const page = ref(numberInAddress())

  // Read only while the list is on screen: the next one has its own page.
  watch(
    () => (route.path === ownPath ? numberInAddress() : undefined),
    (number) => number && (page.value = number),
  )
  watch(page, follow)
  return page

  function numberInAddress() {
    return Math.max(1, Number.parseInt(String(route.query.page), 10) || 1)
  }

  function follow(number: number) {
    if (number === numberInAddress()) return
    const target: RouteLocationRaw = { query: { ...route.query, page: String(number) }, hash: route.hash }
    // The list as it is now moves on to that page, not as it was when somebody last saw it.
    forgetList(target)
    void router.replace(target)
  }
}
