import 'cropperjs'
import type { CropperCanvas, CropperImage, CropperSelection } from 'cropperjs'
import { keptSelection, wholeSelection, type Box } from '@/utils/cropSelection'
import { fitPhotoDimensions } from '@/utils/profilePhoto'
import { CROP_HANDLES, CROP_THEME, keepSelectionInside } from './cropFrame'

const STAGE = `
  <cropper-canvas background ${CROP_THEME} style="height: 100%">
    <cropper-image alt="편집할 사진" scalable translatable></cropper-image>
    <cropper-handle action="move" plain></cropper-handle>
    <cropper-selection movable resizable outlined precise aspect-ratio="1" ${CROP_THEME}>
      <cropper-grid covered></cropper-grid>
      <cropper-crosshair centered></cropper-crosshair>
      <cropper-handle action="move" plain></cropper-handle>
      ${CROP_HANDLES}
    </cropper-selection>
  </cropper-canvas>`

export type CropRatio = 'square' | 'free'
export type PhotoCropper = Awaited<ReturnType<typeof createPhotoCropper>>

/** Creates the stage on which a photo is moved, zoomed and turned. The selection never leaves the photo. */
export async function createPhotoCropper(stage: HTMLElement, url: string) {
  const template = document.createElement('template')
  template.innerHTML = STAGE
  const canvas = template.content.querySelector<CropperCanvas>('cropper-canvas')!
  stage.append(document.importNode(canvas, true))
  const find = <Part extends Element>(name: string) => stage.querySelector<Part>(name)!
  const board = find<CropperCanvas>('cropper-canvas')
  const picture = find<CropperImage>('cropper-image')
  const selection = find<CropperSelection>('cropper-selection')
  let isSquare = true
  let frame = 0

  picture.src = url
  await picture.$ready()
  picture.$center('contain')
  const place = keepSelectionInside(board, selection, pictureBox)
  fitAnew()
  picture.addEventListener('transform', fitSoon)
  const resizing = new ResizeObserver(() => {
    if (board.disabled) return
    picture.$center('contain')
    fitInPlace()
  })
  resizing.observe(stage)

  return { setRatio, reset, zoom, rotate, move, draw, destroy }

  function setRatio(ratio: CropRatio) {
    isSquare = ratio === 'square'
    selection.aspectRatio = isSquare ? 1 : Number.NaN
    fitAnew()
  }

  function reset() {
    picture.$resetTransform()
    picture.$center('contain')
    setRatio('square')
  }

  function zoom(step: number) {
    picture.$zoom(step)
    fitInPlace()
  }

  /** Rotates the picture by 90° clockwise. Gestures never rotate it, so rotation is allowed only here. */
  function rotate() {
    picture.rotatable = true
    picture.$rotate('90deg')
    picture.rotatable = false
    picture.$center('contain')
    fitAnew()
  }

  function move(x: number, y: number) {
    selection.$move(x, y)
  }

  /** Draws the selected part at the photo's own resolution, on a white background. */
  async function draw() {
    board.disabled = true
    try {
      fitInPlace()
      const [a, b] = picture.$getTransform() as [number, number]
      const scale = Math.hypot(a, b)
      const inPhoto = (length: number) => Math.max(1, Math.round(length / scale))
      const size = fitPhotoDimensions(inPhoto(selection.width), inPhoto(selection.height))
      return await selection.$toCanvas({
        // The cropper cuts fractions off: half a pixel more keeps 1023.99 from becoming 1023.
        width: size.width + 0.5,
        height: size.height + 0.5,
        beforeDraw(context, { width, height }) {
          context.fillStyle = '#fff'
          context.fillRect(0, 0, width, height)
          context.imageSmoothingQuality = 'high'
        },
      })
    } finally {
      board.disabled = false
    }
  }

  function destroy() {
    resizing.disconnect()
    cancelAnimationFrame(frame)
    board.remove()
  }

  /** The part of the picture that is in sight, measured from the board's corner. */
  function pictureBox(): Box {
    const outer = board.getBoundingClientRect()
    const inner = picture.getBoundingClientRect()
    const x = Math.max(inner.left, outer.left)
    const y = Math.max(inner.top, outer.top)
    return {
      x: x - outer.left,
      y: y - outer.top,
      width: Math.min(inner.right, outer.right) - x,
      height: Math.min(inner.bottom, outer.bottom) - y,
    }
  }

  function fit(choose: (box: Box) => Box) {
    const box = pictureBox()
    if (box.width >= 1 && box.height >= 1) place(choose(box))
  }

  function fitAnew() {
    fit((box) => wholeSelection(box, isSquare))
  }

  function fitInPlace() {
    fit((box) => keptSelection(selection, box, isSquare))
  }

  function fitSoon() {
    cancelAnimationFrame(frame)
    frame = requestAnimationFrame(fitInPlace)
  }
}
