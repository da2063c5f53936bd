import { ref, watch } from 'vue'
import { useRoute, useRouter, type RouteLocationRaw } from 'vue-router'
import { useListViewReset } from './useListViewState'

/**
 * The page number of a list that keeps it in the address, as `?page=3`; what is no page number counts as the first, which the
 * address leaves out. Setting it takes effect at once, and the address follows. `isOwn` tells whether the address is still that of
 * the list, where its records have addresses of their own on the same screen.
 */
export function usePageInAddress(isOwn?: () => boolean) {
  const route = useRoute()
  const router = useRouter()
  const forgetList = useListViewReset()
  const ownPath = route.path
  const page = ref(numberInAddress())

  // Read only while the list is on screen: the next one has its own page.
  watch(
    () => ((isOwn?.() ?? route.path === ownPath) ? numberInAddress() : undefined),
    (number) => number && (page.value = number),
  )
  watch(page, follow)
  return page

  function numberInAddress() {
    const text = String(route.query.page)
    const number = /^\d+$/.test(text) ? Number(text) : 1
    return Number.isSafeInteger(number) ? Math.max(1, number) : 1
  }

  function follow(number: number) {
    if (number === numberInAddress()) return
    const { page: _before, ...others } = route.query
    const query = number > 1 ? { ...others, page: String(number) } : others
    const target: RouteLocationRaw = { query, hash: route.hash }
    // Forgets how that page looked when it was last open: search and order are those of now.
    forgetList(target)
    void router.replace(target)
  }
}
