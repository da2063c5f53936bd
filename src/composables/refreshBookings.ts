import { watch, type Ref } from 'vue'
import { onPageReturn } from '@/core/pageReturn'

/**
 * Loads bookings again for somebody who comes back to the page. Every day of a lesson costs a request: a single day is always loaded
 * again, two weeks only after some minutes.
 */
export function refreshBookings(
  { data, refresh }: { data: Ref<unknown>; refresh: () => unknown },
  days: number,
) {
  let loadedAt = Date.now()
  watch(data, () => (loadedAt = Date.now()), { flush: 'sync' })
  onPageReturn(() => Date.now() - loadedAt >= (days - 1) * 20_000 && refresh())
}
