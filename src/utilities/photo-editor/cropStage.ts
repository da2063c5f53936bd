/*
 * Builds a cropper inside a container and converts between pixel boxes on its canvas and fractions
 * of the image. `place` turns fractions into a box for `select`; `report`, handed to
 * `keepSelectionInside`, turns a box back into fractions for `onChange`. Both measure the image
 * anew with `pictureBox`, so stored crops don't depend on the container's size.
 */
import 'cropperjs'
import type { CropperCanvas, CropperImage, CropperSelection } from 'cropperjs'
import { CROP_HANDLES, CROP_THEME, keepSelectionInside } from '@/components/common/cropFrame'
import type { Box } from '@/utils/cropSelection'
import type { CropRect } from './image'

const TEMPLATE = `
  <cropper-canvas background ${CROP_THEME} style="height: 100%">
    <cropper-image alt="편집할 사진"></cropper-image>
    <cropper-shade hidden></cropper-shade>
    <cropper-selection movable resizable zoomable outlined precise ${CROP_THEME}>
      <cropper-grid rows="3" columns="3" covered></cropper-grid>
      <cropper-crosshair centered></cropper-crosshair>
      <cropper-handle action="move" theme-color="transparent"></cropper-handle>
      ${CROP_HANDLES}
    </cropper-selection>
  </cropper-canvas>`

export type CropStage = Awaited<ReturnType<typeof createCropStage>>

/** Shows an image with one movable selection. Its position is given in fractions of the image. */
export async function createCropStage(
  container: HTMLElement,
  url: string,
  onChange: (crop: CropRect) => void,
) {
  const template = document.createElement('template')
  template.innerHTML = TEMPLATE
  container.append(document.importNode(template.content, true))
  const find = <Part extends Element>(name: string) => container.querySelector<Part>(name)!
  const canvas = find<CropperCanvas>('cropper-canvas')
  const picture = find<CropperImage>('cropper-image')
  const selection = find<CropperSelection>('cropper-selection')

  picture.src = url
  // `pictureBox` has no real image size to measure until the picture has loaded.
  await picture.$ready()
  const select = keepSelectionInside(canvas, selection, pictureBox, report)

  return {
    place,
    move: (x: number, y: number) => selection.$move(x, y),
    zoom: (step: number) => selection.$zoom(step),
    disable: (isDisabled: boolean) => void (canvas.disabled = isDisabled),
    destroy: () => canvas.remove(),
  }

  function place(crop: CropRect, ratio: number) {
    // A hidden container measures zero, and `report` would then divide by zero.
    if (!container.clientWidth || !container.clientHeight) return
    // `$center` can move and scale the image only while these flags are on. Turning them off again
    // leaves the image fixed under the selection.
    picture.scalable = picture.translatable = true
    picture.$center('contain')
    picture.scalable = picture.translatable = false
    const box = pictureBox()
    // 0 stands for a free ratio, which the cropper expects as NaN.
    selection.aspectRatio = ratio || Number.NaN
    // With the image at x 50 and 400 wide, a crop x of 0.25 gives 50 + 0.25 × 400 = 150.
    select({
      x: box.x + crop.x * box.width,
      y: box.y + crop.y * box.height,
      width: crop.width * box.width,
      height: crop.height * box.height,
    })
  }

  // Both rectangles are relative to the viewport, so subtracting the canvas origin cancels out
  // page scrolling.
  function pictureBox(): Box {
    const outer = canvas.getBoundingClientRect()
    const { left, top, width, height } = picture.getBoundingClientRect()
    return { x: left - outer.left, y: top - outer.top, width, height }
  }

  function report(selected: Box) {
    const box = pictureBox()
    // Rounding can put an edge slightly outside the image, so the start is raised to 0 and the
    // size is cut to what remains.
    const x = Math.max(0, (selected.x - box.x) / box.width)
    const y = Math.max(0, (selected.y - box.y) / box.height)
    onChange({
      x,
      y,
      width: Math.min(1 - x, selected.width / box.width),
      height: Math.min(1 - y, selected.height / box.height),
    })
  }
}
