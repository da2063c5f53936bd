import { scrollerOf } from '@/utils/scrollerOf'

const CONTROLS =
  ':is(input:not([type=checkbox], [type=radio], [type=hidden], [aria-hidden=true]), select, button):not(:disabled)'

/** Moves the focus to the control, or else to the first one in `body`, and scrolls only the box that contains the filters. */
export function focusInFilters(control: HTMLElement | undefined, body: HTMLElement | null) {
  const target = control ?? body?.querySelector<HTMLElement>(CONTROLS)
  target?.focus({ preventScroll: true })
  const box = target && body?.contains(target) ? scrollerOf(body) : null
  if (!target || !box) return
  const top = box.getBoundingClientRect().top + box.clientTop
  const bottom = top + box.clientHeight
  const place = target.getBoundingClientRect()
  if (place.top < top) box.scrollTop -= top - place.top
  else if (place.bottom > bottom) box.scrollTop += place.bottom - bottom
}
