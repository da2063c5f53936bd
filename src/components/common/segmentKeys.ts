import { nextTick } from 'vue'

/**
 * Listeners that correct what keys do in Nuxt UI's date and time inputs. `emptied` is called when a typed day or hour was removed
 * because it doesn't exist.
 */
export function segmentKeys(emptied: () => void) {
  /** The focused segment, once something was typed into it. Nuxt UI then adds the next digit to the number that it shows. */
  let begun: HTMLElement | undefined
  return {
    focusin: () => (begun = undefined),
    beforeinput: typeIntoSegment,
    keydownCapture(event: KeyboardEvent) {
      // Nuxt UI would keep shortcuts, such as ⌘V, from the browser, and Escape from the dialog around the field.
      if (event.ctrlKey || event.metaKey || event.key === 'Escape') event.preventDefault = () => {}
      emptyImpossible(event)
    },
    // Later listeners can call `preventDefault` again.
    keydown: (event: Partial<KeyboardEvent>) => delete event.preventDefault,
  }

  /** Empties a segment when a digit makes it impossible. Nuxt UI would turn 31 April into the 1st, and 24:00 into 23:00. */
  function emptyImpossible(event: KeyboardEvent) {
    const { key } = event
    const segment = event.target as HTMLElement
    const isDigit = /^\d$/.test(key)
    const number = isDigit && segment === begun ? Number(segment.textContent.trim() + key) : 0
    // Phone keyboards may type several digits at once: the segment doesn't show the first ones yet.
    if (isDigit || key === 'Backspace') void nextTick(() => (begun = segment))
    if (!isImpossible(segment, number)) return
    event.stopPropagation()
    event.preventDefault()
    press(segment, 'Backspace')
    press(segment, 'ArrowRight')
    emptied()
  }
}

/** Returns `false` for higher numbers: with these, the user corrects the first digit. */
function isImpossible({ dataset, parentElement: field }: HTMLElement, number: number) {
  if (dataset.segment === 'hour') return number === 24
  if (dataset.segment !== 'day' || number > 31) return false
  const numberIn = (part: string) => Number(field?.querySelector(`[data-segment="${part}"]`)?.textContent)
  return number > new Date(numberIn('year'), numberIn('month'), 0).getDate()
}

/**
 * Types digits that a phone's keyboard sends as text: Nuxt UI only reacts to keys. Digits that were typed as keys never get here.
 */
export function typeIntoSegment(event: Event) {
  const { isComposing, inputType, data } = event as InputEvent
  if (isComposing) return
  const keys = inputType === 'deleteContentBackward' ? ['Backspace'] : (data?.match(/\d/g) ?? [])
  for (const key of keys) press(document.activeElement, key)
}

function press(segment: Element | null, key: string) {
  segment?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }))
}
