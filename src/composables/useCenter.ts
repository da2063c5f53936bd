import { computed } from 'vue'
import { useRoute } from 'vue-router'

/**
 * Returns the code of the current centre, or '' outside of centres. Pages are created again when the centre changes, so the code
 * never changes within a page.
 */
export const useCenter = () => String(useRoute().params.code ?? '')

/** Like `useCenter`, but reactive: for the layout around the pages, which stays when the centre changes. */
export function useCenterRef() {
  const route = useRoute()
  return computed(() => String(route.params.code ?? ''))
}
