import { computed } from 'vue'
import { useRoute, useRouter } from 'vue-router'

export const LONGEST_SEARCH = 100

/** Keeps the inbox's filters in its address, so that Back, a reload and links restore them. */
export function useInboxQuery() {
  const route = useRoute()
  const router = useRouter()
  const { path } = route
  const textOf = (name: string) => String(route.query[name] ?? '')

  return {
    search: computed(() => textOf('search').slice(0, LONGEST_SEARCH)),
    source: computed(() => (textOf('source') === 'platform' ? 'platform' : 'all')),
    unread: computed(() => textOf('unread') === '1'),
    notice: computed(() => textOf('notice')),
    write,
  }

  /** Changes the address. Empty values are removed from it. */
  async function write(changes: Partial<Record<'search' | 'source' | 'unread' | 'notice', string>>) {
    // Ignore a late change after another page has opened.
    if (route.path !== path) return
    const kept = Object.entries({ ...route.query, ...changes }).filter(([, value]) => value)
    await router.replace({ query: Object.fromEntries(kept), hash: route.hash })
  }
}
export type InboxAddress = ReturnType<typeof useInboxQuery>
