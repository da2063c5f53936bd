import { watch } from 'vue'
import type { Lesson } from '@/api/lessons'
import { usePolling } from '@/composables/usePolling'
import { onPageReturn } from '@/core/pageReturn'
import { timestampOf } from '@/utils/dates'

const LOOK_MS = 3_000
/** Tolerance for a server clock that is behind this device's. */
const CLOCKS_AGREE_MS = 60_000

type SignUp = Pick<Lesson, 'state' | 'registration_open' | 'counts' | 'opens_at' | 'closes_at'>

/** Loads the lessons again when sign-up for one of them opens or closes, and when the user returns to the page. */
export function useSignUpHours(lessons: () => SignUp[], refresh: () => unknown) {
  let readAt = 0
  watch(lessons, () => (readAt = Date.now()), { immediate: true, flush: 'sync' })
  usePolling({
    shown: lessons,
    read: refresh,
    isDue: () => lessons().some(hasTurned),
    every: LOOK_MS,
  })
  onPageReturn(refresh)

  function hasTurned({ state, registration_open, counts, opens_at, closes_at }: SignUp) {
    const isOpen = counts?.registration_open ?? registration_open
    const turn = timestampOf(isOpen ? closes_at : opens_at)
    return state === 'published' && turn <= Date.now() && readAt < turn + CLOCKS_AGREE_MS
  }
}
