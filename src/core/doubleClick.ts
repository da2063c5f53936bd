/**
 * Greatest distance between the clicks of a double click, in pixels. Browsers also report quick taps in
 * two places as a double tap, but people mean two separate taps.
 */
const SAME_PLACE = 24
/**
 * Longest time between the clicks of a double click, in milliseconds. Browsers allow half a second, but
 * people may click something new sooner than that.
 */
const PAUSE = 350

/**
 * Drops the second click of a double click if another element has appeared under the pointer meanwhile,
 * such as the next row after one was removed. On elements with `data-once` it is always dropped: such a
 * button stays in place, but belongs to the next person or step by then. Where people can't have noticed a new
 * button yet (`--unnoticed`, see tokens.css), a later click in the same place is dropped too. Clicks in a closing
 * dialog or menu are dropped as well: until the browser has moved the focus, Enter still presses a button there.
 */
export function guardDoubleClicks() {
  const nowhere = { control: null as Element | null, x: NaN, y: NaN }
  let first = nowhere
  let lastPress = 0
  // Typing shows that the next click is meant: practised teachers enter the next score at once. Space and Enter don't count.
  window.addEventListener('beforeinput', ({ data }) => data?.trim() && (first = nowhere), true)
  window.addEventListener(
    'click',
    (event) => {
      const target = event.target as Element
      const panel = target.closest('[role$=dialog], [role=menu], [role=listbox]')
      // After a click on a label, browsers send another click to its control.
      const control = target.closest('button, a, input') ?? target.closest('label')?.control ?? panel
      const isClosing = panel?.matches('[data-state=closed]')
      const isNear = Math.hypot(event.clientX - first.x, event.clientY - first.y) < SAME_PLACE
      const isSecond = event.detail > 1 && event.timeStamp - lastPress < PAUSE && isNear
      const isTooEarly =
        event.detail > 0 &&
        (isNear || control === first.control) &&
        getComputedStyle(target).getPropertyValue('--unnoticed')
      lastPress = event.timeStamp
      if (
        isClosing ||
        isTooEarly ||
        (isSecond && (control !== first.control || control?.closest('[data-once]')))
      ) {
        event.preventDefault()
        event.stopImmediatePropagation()
      } else if (!isSecond) first = { control, x: event.clientX, y: event.clientY }
    },
    true,
  )
}
