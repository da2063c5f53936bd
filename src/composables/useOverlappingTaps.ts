import { useEventListener } from '@vueuse/core'

/** A finger that has been on the screen for so many milliseconds when the next one comes only rests there. */
const RESTING_MS = 1_000
/** Pixels that a finger may slip off its button while it taps. */
const SLIP = 15

/**
 * Presses the buttons in `area`, a selector, under fingers that overlap, in the order in which the fingers came down. Browsers
 * send no click while several fingers are on the screen.
 */
export function useOverlappingTaps(area: string) {
  /** Buttons to press, by finger. Lacks a second finger on the same button: it would count twice, or resume a clock just stopped. */
  const touched = new Map<number, HTMLElement>()
  let touchedAt = 0
  let areSeveral = false
  const buttonAt = (target: EventTarget | null) => (target as Element).closest<HTMLElement>(`${area} button`)

  useEventListener(window, 'touchstart', ({ touches }) => (areSeveral = touches.length > 1))
  useEventListener(window, 'pointerdown', ({ pointerType, pointerId, target, timeStamp }) => {
    if (pointerType !== 'touch') return
    if (timeStamp - touchedAt > RESTING_MS) touched.clear()
    touchedAt = timeStamp
    const button = buttonAt(target)
    if (button && ![...touched.values()].includes(button)) touched.set(pointerId, button)
  })
  useEventListener(window, ['pointermove', 'pointerup'], ({ pointerId, clientX, clientY }) => {
    const place = touched.get(pointerId)?.getBoundingClientRect()
    if (!place) return
    const { left, right, top, bottom } = place
    if (Math.max(left - clientX, clientX - right, top - clientY, clientY - bottom) > SLIP)
      touched.delete(pointerId)
  })
  // The finger scrolls.
  useEventListener(window, 'pointercancel', ({ pointerId }) => touched.delete(pointerId))
  useEventListener(window, 'pointerup', ({ pointerId }) => {
    if (!touched.has(pointerId)) return
    for (const [id, button] of touched) {
      touched.delete(id)
      if (areSeveral) button.click()
      if (id === pointerId) return
    }
  })
  // Prevents a click that a browser sends nevertheless.
  useEventListener(window, 'touchend', (event) => {
    if (areSeveral && event.cancelable && buttonAt(event.target)) event.preventDefault()
  })
}
