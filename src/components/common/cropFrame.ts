import type { CropperCanvas, CropperSelection } from 'cropperjs'
import { reachedSelection, type Box } from '@/utils/cropSelection'
import './cropFrame.css'

export const CROP_THEME = 'theme-color="var(--orvena-ui-primary-fill)"'
/** Handles at the sides and corners of a selection. */
export const CROP_HANDLES = ['n', 'e', 's', 'w', 'ne', 'nw', 'se', 'sw']
  .map((edge) => `<cropper-handle action="${edge}-resize" ${CROP_THEME}></cropper-handle>`)
  .join('')

/** Keeps a dragged selection within the picture. Returns a function that places the selection from code. */
export function keepSelectionInside(
  canvas: CropperCanvas,
  selection: CropperSelection,
  pictureBox: () => Box,
  onDrag: (selection: Box) => unknown = () => {},
) {
  let isPlacing = false
  /**
   * How far the pointer has gone beyond a selection that stopped at the edge, during a drag. On the way back the selection waits
   * until the pointer has reached it again.
   */
  let ahead: { x: number; y: number } | undefined
  canvas.addEventListener('actionstart', () => (ahead = { x: 0, y: 0 }))
  canvas.addEventListener('actionend', () => (ahead = undefined))
  selection.addEventListener('change', drag)
  return place

  function place({ x, y, width, height }: Box) {
    isPlacing = true
    try {
      selection.$change(x, y, width, height)
    } finally {
      isPlacing = false
    }
  }

  function drag(event: Event) {
    if (isPlacing) return
    event.preventDefault()
    const wanted = { ...(event as CustomEvent<Box>).detail }
    if (canvas.disabled || Math.min(wanted.width, wanted.height) < 1) return
    const isMoved =
      Math.abs(wanted.width - selection.width) + Math.abs(wanted.height - selection.height) < 0.01
    if (isMoved && ahead) {
      wanted.x += ahead.x
      wanted.y += ahead.y
    }
    const reached = reachedSelection(wanted, selection, pictureBox(), selection.aspectRatio > 0)
    if (isMoved && ahead) ahead = { x: wanted.x - reached.x, y: wanted.y - reached.y }
    place(reached)
    onDrag(reached)
  }
}
