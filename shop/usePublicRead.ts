import { computed } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { NOT_CONNECTED } from './api'

/** Shows cached data at once and replaces it after loading. If loading fails, the data stays on screen. */
export function usePublicRead<Data>(
  cached: () => Data | undefined,
  fetch: (isForced: boolean) => Promise<Data>,
) {
  let isForced = false
  const { data, loading, error, reload } = useLoad({
    key: 'public',
    read: () => fetch(isForced),
    failure: NOT_CONNECTED,
    showsServerReason: true,
  })
  const known = cached()
  return { data: computed(() => data.value ?? known), loading, error, load }

  async function load(force = false) {
    isForced = force
    if (!force) data.value = cached() ?? data.value
    await reload()
  }
}
