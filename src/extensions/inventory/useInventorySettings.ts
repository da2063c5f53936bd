import { watch } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { useToday } from '@/composables/useToday'
import { inventoryApi as api } from './api'
import { FAILED } from '../shared/texts'

/** Rights, places and the centre's date, read anew whenever the day turns: a page stays open overnight, on a sleeping device, too. */
export function useInventorySettings(code: string) {
  const { data, loading, error, reload, refresh } = useLoad({
    key: code,
    read: (center, signal) => api.settings(center, signal),
    failure: FAILED,
    tellsReason: true,
  })
  let underWay: Promise<unknown> = Promise.resolve()
  const renew = () => (underWay = Promise.all([underWay, refresh()]))
  const today = useToday()
  watch(today, renew)
  return { settings: data, loading, error, reload, renew, settled }

  /** For whoever needs today's date: a device that has just woken may have had no connection when the day turned. */
  async function settled() {
    await underWay
    if (data.value?.today !== today.value) await renew()
  }
}
