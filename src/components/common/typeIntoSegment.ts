/**
 * Phone keyboards tell of a typed digit only by its text, not by a key, and the segments of the kit's date and time inputs
 * listen to keys: this hands each digit on as one. Keys that are known never get here, the segment has taken them.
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
