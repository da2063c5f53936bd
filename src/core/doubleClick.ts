/** Quick taps in two places count as one double tap as well, but mean two things. */
const SAME_PLACE = 24
/** Systems wait half a second for the second half, but whoever has seen something new and presses it may be quicker than that. */
const PAUSE = 350

/**
 * A double click belongs to what its first half has met, not to what appears under the pointer meanwhile: the next row after
 * one was removed, the button that takes the place of another. Around buttons that stay, but go on to the next person or step,
 * `data-once` says that a double click is one. And nothing acts again while it closes: an Enter comes through until the browser
 * has moved the focus.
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
