import { computed } from 'vue'
import { useRoute, type LocationQuery } from 'vue-router'

/** What the address of this page asks for: on the way out the address is another page's. */
export function useOwnQuery() {
  const route = useRoute()
  const ownPath = route.path
  return computed<LocationQuery>((before) => (before && route.path !== ownPath ? before : route.query))
}
