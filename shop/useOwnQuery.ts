import { computed } from 'vue'
import { useRoute, type LocationQuery } from 'vue-router'

/** The query of this page's address. It stays the same while people move on to another page. */
export function useOwnQuery() {
  const route = useRoute()
  const ownPath = route.path
  return computed<LocationQuery>((before) => (before && route.path !== ownPath ? before : route.query))
}
