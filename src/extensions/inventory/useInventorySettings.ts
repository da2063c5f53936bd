import { watch } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { useToday } from '@/composables/useToday'
import { inventoryApi as api } from './api'
import { FAILED } from './texts'

/** Rights, places and the centre's date, read anew whenever the day turns: a page stays open overnight. */
export function useInventorySettings(code: string) {
  const { data, loading, error, reload, refresh } = useLoad({
    key: code,
    read: (center, signal) => api.settings(center, signal),
    failure: FAILED,
    tellsReason: true,
  })
  let underWay: Promise<unknown> = Promise.resolve()
  const renew = () => (underWay = Promise.all([underWay, refresh()]))
  watch(useToday(), renew)
  /** `settled`: for whoever needs today's date. */
  return { settings: data, loading, error, reload, renew, settled: () => underWay }
}
