import { watch, type Ref } from 'vue'
import { focusIfLost, type Place } from '@/core/overlay/keepFocus'

/** What had the focus may be locked while a page loads, or gone afterwards: then the focus moves to the place named last. */
export function useFocusAfterLoad(loading: Readonly<Ref<boolean>>) {
  let place: Place | undefined
  watch(loading, async (isLoading) => {
    if (isLoading || !place) return
    const wanted = place
    place = undefined
    await focusIfLost(wanted)
  })
  return { focusIfLost, focusAfterLoad: (wanted: Place) => void (place = wanted) }
}
