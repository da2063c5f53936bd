import { useEventListener } from '@vueuse/core'

/**
 * Returns a function that runs a callback at once, or after the current press of the mouse or finger. Use it for changes that
 * move the page: the pressed button would move away before the click.
 */
export function useAfterPress() {
  let isPressed = false
  let waiting: (() => void) | undefined
  useEventListener(window, 'pointerdown', () => (isPressed = true), { capture: true })
  useEventListener(window, ['pointerup', 'pointercancel'], () => {
    isPressed = false
    // `setTimeout`: the click event comes after this one, and must still reach the pressed button.
    if (waiting) setTimeout(waiting)
    waiting = undefined
  })
  return (run: () => void) => {
    if (isPressed) waiting = run
    else run()
  }
}
