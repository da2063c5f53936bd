import { tellFieldObjections } from './overlay/fieldObjections'

/** Prepares what all forms share. */
export function prepareForms() {
  tellFieldObjections()
  keepPageStillWhenPressed()
}

/**
 * Keeps the page still when a press ends the Korean syllable that is being typed. Chromium scrolls back to the syllable's field
 * between press and release: the pressed button moves away and gets no click.
 */
function keepPageStillWhenPressed() {
  let isComposing = false
  const follow = ({ type }: Event) => (isComposing = type === 'compositionstart')
  window.addEventListener('compositionstart', follow, true)
  window.addEventListener('compositionend', follow, true)
  window.addEventListener('mousedown', () => isComposing && keepStill(document.activeElement!), true)
}

function keepStill(field: Element) {
  const places: [Element, number, number][] = []
  for (let around = field.parentElement; around; around = around.parentElement)
    places.push([around, around.scrollLeft, around.scrollTop])
  const scrollBack = () => places.forEach(([around, left, top]) => around.scrollTo(left, top))
  // The browser has scrolled just before this event, which follows the press at once or not at all.
  field.addEventListener('focusout', scrollBack)
  setTimeout(() => field.removeEventListener('focusout', scrollBack))
}
