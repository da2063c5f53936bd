let isPressed = false
const hold = (pressed: boolean) => () => (isPressed = pressed)
window.addEventListener('pointerdown', hold(true), true)
for (const end of ['pointerup', 'pointercancel']) window.addEventListener(end, hold(false), true)

/** Runs at once, or after the press that is under way: what moves the page would take the button away from under it. */
export function afterPress(run: () => void) {
  if (!isPressed) return run()
  // The click follows in the same task as the end of the press.
  window.addEventListener('pointerup', () => setTimeout(run), { once: true })
}
