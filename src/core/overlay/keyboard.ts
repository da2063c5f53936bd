import { getDeviceClass } from '../device/deviceClass'

/**
 * Smallest height of a phone's keyboard in pixels. If less of the window is covered, it is a tool bar of
 * the browser.
 */
const KEYBOARD_HEIGHT = 120
/**
 * Height in pixels. If the keyboard leaves less than this free, there is room for one field and the
 * buttons only.
 */
const LOW = 240

/**
 * Keeps the focused field visible while a phone's keyboard covers part of the window. `--free-top` and
 * `--free-height` give pages and dialogs the part that is left free; `data-typing` tells the styles that
 * the keyboard is open.
 */
export function followKeyboard() {
  const viewport = window.visualViewport
  const root = document.documentElement
  let shown = 0
  viewport?.addEventListener('resize', follow)
  // An iPhone scrolls its window to show a field.
  viewport?.addEventListener('scroll', follow)

  function follow() {
    const { height, offsetTop, scale } = viewport!
    const isZoomed = Math.abs(scale - 1) > 0.01
    const isOpen = window.innerHeight - height > KEYBOARD_HEIGHT && !isZoomed && getDeviceClass().isMobile
    if (isOpen) {
      root.style.setProperty('--free-top', `${offsetTop}px`)
      root.style.setProperty('--free-height', `${height}px`)
      root.dataset.typing = height < LOW ? 'low' : ''
    } else if (shown) {
      root.style.removeProperty('--free-top')
      root.style.removeProperty('--free-height')
      delete root.dataset.typing
    }
    const isNew = isOpen && height !== shown
    shown = isOpen ? height : 0
    if (isNew) showField(height)
  }
}

/** Scrolls the focused field to the middle, with room for its name above and a message below. */
function showField(room: number) {
  const field = document.activeElement as HTMLElement | null
  if (!field || field === document.body) return
  // Rich text is scrolled to the cursor. In a plain text only the browser knows the cursor's place, and
  // scrolls there at the first letter.
  const cursor = field.isContentEditable && getSelection()?.anchorNode
  const place = cursor ? (cursor instanceof Element ? cursor : cursor.parentElement!) : field
  const needsRoom = place.clientHeight > room / 2 || field.getAttribute('role') === 'combobox'
  place.scrollIntoView({ block: needsRoom ? 'start' : 'center' })
}
