import { watch } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { useToday } from '@/composables/useToday'
import { inventoryApi as api } from './api'
import { FAILED } from '../shared/texts'

/**
 * The user's permissions, the storage locations and the centre's date. Loaded again at a new day, since the page may stay open
 * overnight.
 */
export function useInventorySettings(code: string) {
  const { data, loading, error, reload, refresh } = useLoad({
    key: code,
    read: (center, signal) => api.settings(center, signal),
    failure: FAILED,
    showsServerReason: true,
  })
  let underWay: Promise<unknown> = Promise.resolve()
  const renew = () => (underWay = Promise.all([underWay, refresh()]))
  const today = useToday()
  watch(today, renew)
  return { settings: data, loading, error, reload, renew, settled }

  /** Waits until the settings have today's date. A device that was asleep may have been offline when the date changed. */
  async function settled() {
    await underWay
    if (data.value?.today !== today.value) await renew()
  }
}
