import { computed } from 'vue'
import { useRoute } from 'vue-router'

/** The code of the centre on screen, unless the caller names another. */
export function useRouteCenter(named: () => string | undefined = () => undefined) {
  const route = useRoute()
  return computed(() => named() || String(route.params.code ?? ''))
}
