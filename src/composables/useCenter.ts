import { computed } from 'vue'
import { useRoute } from 'vue-router'

/**
 * The code of the centre on screen; empty outside of centres. The frame builds the pages of every centre anew, so that
 * nothing below it ever sees the code change.
 */
export const useCenter = () => String(useRoute().params.code ?? '')

/** The same for the frame around these pages, which stays while centres change. */
export function useCenterOnScreen() {
  const route = useRoute()
  return computed(() => String(route.params.code ?? ''))
}
