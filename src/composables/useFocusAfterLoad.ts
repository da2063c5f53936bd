import { nextTick, watch, type Ref } from 'vue'

type Place = () => HTMLElement | null | undefined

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

export async function focusIfLost(place: Place) {
  await nextTick()
  const element = place()
  const { activeElement, body } = document
  // A dialog takes the focus itself when what had it is gone.
  const isInDialog = !!activeElement?.matches('[role=dialog]') && activeElement.contains(element ?? null)
  if (activeElement === body || isInDialog) element?.focus({ preventScroll: true })
}
