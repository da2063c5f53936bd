import { nextTick, watch, type Ref } from 'vue'

type Place = () => HTMLElement | null | undefined

/** Moves the focus to a given element after loading, if the focused element was disabled or removed meanwhile. */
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
  // A dialog takes the focus itself when its focused element is removed.
  const isInDialog = !!activeElement?.matches('[role=dialog]') && activeElement.contains(element ?? null)
  if (activeElement === body || isInDialog) element?.focus({ preventScroll: true })
}
