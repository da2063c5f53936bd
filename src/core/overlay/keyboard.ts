import { getDeviceClass } from '../device/deviceClass'

/** A covered strip lower than this is a tool bar of the browser, not the keyboard. */
const KEYBOARD_HEIGHT = 120
/** Below this, what is free holds one field and the buttons. */
const LOW = 240

/**
 * Keeps what is typed in sight while a phone's keyboard covers part of the window. Pages and dialogs stand in the part that
 * it leaves free, by `--free-top` and `--free-height`; `data-typing` tells the styles that it is open.
 */
export function followKeyboard() {
  const viewport = window.visualViewport
  const root = document.documentElement
  let shown = 0
  viewport?.addEventListener('resize', follow)
  // An iPhone moves its window up to show a field.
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

/** In the middle there is room for the field's name above and for a message below. */
function showField(room: number) {
  const field = document.activeElement as HTMLElement | null
  if (!field || field === document.body) return
  // A long text is shown where the cursor stands; of a plain one only the browser knows where, and goes there at the first letter.
  const cursor = field.isContentEditable && getSelection()?.anchorNode
  const place = cursor ? (cursor instanceof Element ? cursor : cursor.parentElement!) : field
  const needsRoom = place.clientHeight > room / 2 || field.getAttribute('role') === 'combobox'
  place.scrollIntoView({ block: needsRoom ? 'start' : 'center' })
}
