import { useEventListener } from '@vueuse/core'

/**
 * Runs something at once, or after the press that is under way: what moves the page would take the button away from under it.
 */
export function useAfterPress() {
  let isPressed = false
  let waiting: (() => void) | undefined
  useEventListener(window, 'pointerdown', () => (isPressed = true), { capture: true })
  useEventListener(window, ['pointerup', 'pointercancel'], () => {
    isPressed = false
    // The click follows in the same task.
    if (waiting) setTimeout(waiting)
    waiting = undefined
  })
  return (run: () => void) => {
    if (isPressed) waiting = run
    else run()
  }
}
