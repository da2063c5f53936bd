import { watch, type Ref } from 'vue'
import { onPageReturn } from '@/core/pageReturn'

/**
 * Loads bookings again when somebody comes back to the page. Each day of a lesson needs a request of its own:
 * a single day is always loaded again, two weeks only after some minutes.
 */
export function refreshBookings(
  { data, refresh }: { data: Ref<unknown>; refresh: () => unknown },
  days: number,
) {
  let loadedAt = Date.now()
  watch(data, () => (loadedAt = Date.now()), { flush: 'sync' })
  onPageReturn(() => Date.now() - loadedAt >= (days - 1) * 20_000 && refresh())
}
