/**
 * Sends digits that a phone's keyboard has typed as text to the focused segment as keys: the segments of Nuxt UI's date and time
 * inputs only react to keys. Digits that were typed as keys never get here.
 */
export function typeIntoSegment(event: Event) {
  const { isComposing, inputType, data } = event as InputEvent
  if (isComposing) return
  const keys = inputType === 'deleteContentBackward' ? ['Backspace'] : (data?.match(/\d/g) ?? [])
  for (const key of keys)
    document.activeElement?.dispatchEvent(
      new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }),
    )
}
