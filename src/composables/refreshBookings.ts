import { watch, type Ref } from 'vue'
import { onPageReturn } from '@/core/pageReturn'

/**
 * Loads bookings again when the user returns to the page: a single day always, two weeks only after some minutes, because each day
 * needs its own request.
 */
export function refreshBookings(
  { data, refresh }: { data: Ref<unknown>; refresh: () => unknown },
  days: number,
) {
  let loadedAt = Date.now()
  watch(data, () => (loadedAt = Date.now()), { flush: 'sync' })
  onPageReturn(() => Date.now() - loadedAt >= (days - 1) * 20_000 && refresh())
}
