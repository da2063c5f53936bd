/*
 * Loads the bookings of the shown day and keeps the rooms and the server's clock from the latest
 * answer. Data goes round in a circle: the date is the key of the load, the answer sets `now`,
 * `now` gives `today`, and `today` feeds back into the shown date.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import { useListViewState } from '@/composables/useListViewState'
import { useLoad } from '@/composables/useLoad'
import { useShownTime } from '@/composables/useToday'
import { FAILED } from '../shared/texts'
import { spaceBookingApi as api } from './api'
import type { BookingSettings, SpaceFacility } from './records'

/** The bookings of one day, by the server's clock. If today is shown, the page moves on to the next day at midnight. */
export function useBookingDay(code: string, settings: BookingSettings) {
  const now = ref(settings.now)
  const today = computed(() => now.value.slice(0, 'YYYY-MM-DD'.length))
  const { shown: date, other } = useShownTime(today)
  useListViewState('booking-day', { date: other })
  const facilities = shallowRef<SpaceFacility[]>()
  let isBehind = false
  const { data, loading, error, reload, refresh } = useLoad({
    key: date,
    read: (day, signal) => api.calendar(code, { date: day }, { signal, skipProgress: isBehind }),
    failure: FAILED,
    showsServerReason: true,
  })
  // Runs synchronously, so that rooms and clock never lag behind `data`. Without an answer, the
  // previous ones stay.
  watch(
    data,
    (answer) => {
      if (!answer) return
      facilities.value = answer.rooms
      now.value = answer.now
    },
    { flush: 'sync' },
  )
  return {
    date,
    data,
    today,
    now,
    /** Undefined until the first response. */
    facilities,
    entries: computed(() => (data.value?.results ?? []).filter(({ cancelled }) => !cancelled)),
    isKnown: computed(() => !!data.value),
    loading,
    error,
    reload,
    refresh() {
      // `read` sees the flag only if it runs during this call. It is lowered before the request
      // ends, so that a later change of date shows progress again.
      isBehind = true
      const done = refresh()
      isBehind = false
      return done
    },
  }
}
