const LONGEST = 8_000
const USER_ACTIONS = ['wheel', 'pointerdown', 'touchstart', 'keydown']

/**
 * Runs `adjust` whenever the content of a scroll container grows or changes, until the user scrolls, clicks or types. Returns a
 * function that stops this.
 */
export function followContent(container: HTMLElement, adjust: () => void) {
  let frame = 0
  const soon = () => {
    cancelAnimationFrame(frame)
    frame = requestAnimationFrame(adjust)
  }
  const sizes = new ResizeObserver(soon)
  if (container.firstElementChild) sizes.observe(container.firstElementChild)
  const elements = new MutationObserver(soon)
  elements.observe(container, { childList: true, subtree: true })
  for (const action of USER_ACTIONS) container.addEventListener(action, stop, { passive: true })
  const timer = setTimeout(stop, LONGEST)
  return stop

  function stop() {
    sizes.disconnect()
    elements.disconnect()
    clearTimeout(timer)
    cancelAnimationFrame(frame)
    for (const action of USER_ACTIONS) container.removeEventListener(action, stop)
  }
}
