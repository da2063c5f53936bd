import { computed } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { NOT_CONNECTED } from './api'

/** Shows at once what is known already, then what the server says. What is on screen stays until then, and also when that fails. */
export function usePublicRead<Data>(
  cached: () => Data | undefined,
  fetch: (isForced: boolean) => Promise<Data>,
) {
  let isForced = false
  const { data, loading, error, reload } = useLoad({
    key: 'public',
    read: () => fetch(isForced),
    failure: NOT_CONNECTED,
    tellsReason: true,
  })
  const known = cached()
  return { data: computed(() => data.value ?? known), loading, error, load }

  async function load(force = false) {
    isForced = force
    if (!force) data.value = cached() ?? data.value
    await reload()
  }
}
