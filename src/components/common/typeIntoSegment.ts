/**
 * Phone keyboards report a typed digit as text, not as a key, and the segments of the kit's date and time inputs listen to keys:
 * this sends each digit on as a key. Digits that came as keys never get here.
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
