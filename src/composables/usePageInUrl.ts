import { ref, watch } from 'vue'
import { useRoute, useRouter, type RouteLocationRaw } from 'vue-router'
import { useListViewReset } from './useListViewState'

/**
 * Page number of a list, stored in the address as `?page=3`. Invalid values count as page 1, which the address leaves out.
 * Setting it takes effect immediately; the address follows. `isOwn` tells whether the address still belongs to the list, for
 * screens whose records have their own addresses.
 */
export function usePageInUrl(isOwn?: () => boolean) {
  const route = useRoute()
  const router = useRouter()
  const forgetList = useListViewReset()
  const ownPath = route.path
  const page = ref(numberInAddress())

  // Ignore the address after the user has left the list: the next list has its own page.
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
    // Forget the search and sort order that an earlier visit has left for this address: the current ones stay.
    forgetList(target)
    void router.replace(target)
  }
}
