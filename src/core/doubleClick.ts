/** In pixels. Browsers also count quick taps in two places as a double tap, but people mean two things by them. */
const SAME_PLACE = 24
/** In milliseconds. Browsers allow half a second for a double click, but people may press something new sooner than that. */
const PAUSE = 350

/**
 * Drops the second click of a double click where something else has appeared under the pointer meanwhile: the next row after one
 * was removed, the button that takes the place of another. On buttons that stay, but go on to the next person or step,
 * `data-once` drops it, too. Clicks in a dialog or menu that is closing are dropped as well: an Enter still reaches it until the
 * browser has moved the focus.
 */
export function guardDoubleClicks() {
  let first = { control: null as Element | null, x: 0, y: 0 }
  let lastPress = 0
  window.addEventListener(
    'click',
    (event) => {
      const target = event.target as Element
      const panel = target.closest('[role$=dialog], [role=menu], [role=listbox]')
      // A click on a label comes a second time, on what it names.
      const control = target.closest('button, a, input') ?? target.closest('label')?.control ?? panel
      const isClosing = panel?.matches('[data-state=closed]')
      const isSecond =
        event.detail > 1 &&
        event.timeStamp - lastPress < PAUSE &&
        Math.hypot(event.clientX - first.x, event.clientY - first.y) < SAME_PLACE
      lastPress = event.timeStamp
      if (isClosing || (isSecond && (control !== first.control || control?.closest('[data-once]')))) {
        event.preventDefault()
        event.stopImmediatePropagation()
      } else if (!isSecond) first = { control, x: event.clientX, y: event.clientY }
    },
    true,
  )
}
