import 'cropperjs'
import type { CropperCanvas, CropperImage, CropperSelection } from 'cropperjs'
import type { CropRect } from './image'

const THEME = 'theme-color="var(--orvena-ui-primary-fill)"'
const EDGES = ['n', 'e', 's', 'w', 'ne', 'nw', 'se', 'sw']
const TEMPLATE = `
  <cropper-canvas background ${THEME} style="height: 100%">
    <cropper-image alt="편집할 사진"></cropper-image>
    <cropper-shade hidden></cropper-shade>
    <cropper-selection movable resizable zoomable outlined precise ${THEME}>
      <cropper-grid rows="3" columns="3" covered></cropper-grid>
      <cropper-crosshair centered></cropper-crosshair>
      <cropper-handle action="move" theme-color="transparent"></cropper-handle>
      ${EDGES.map((edge) => `<cropper-handle action="${edge}-resize" ${THEME}></cropper-handle>`).join('')}
    </cropper-selection>
  </cropper-canvas>`
/** Rounding on the screen, in pixels. */
const SLACK = 0.01

export type CropStage = Awaited<ReturnType<typeof createCropStage>>

/** A picture that stands still under one selection; the selection is told and placed in fractions of the picture. */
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
  let isPlacing = false

  picture.src = url
  await picture.$ready()
  selection.addEventListener('change', check)

  return {
    place,
    move: (x: number, y: number) => selection.$move(x, y),
    zoom: (step: number) => selection.$zoom(step),
    disable: (isDisabled: boolean) => void (canvas.disabled = isDisabled),
    destroy: () => canvas.remove(),
  }

  function place(crop: CropRect, ratio: number) {
    if (!container.clientWidth || !container.clientHeight) return
    isPlacing = true
    try {
      picture.scalable = picture.translatable = true
      picture.$center('contain')
      picture.scalable = picture.translatable = false
      const box = pictureBox()
      selection.aspectRatio = ratio || Number.NaN
      selection.$change(
        box.left + crop.x * box.width,
        box.top + crop.y * box.height,
        crop.width * box.width,
        crop.height * box.height,
      )
    } finally {
      isPlacing = false
    }
  }

  function pictureBox() {
    const outer = canvas.getBoundingClientRect()
    const { left, top, width, height } = picture.getBoundingClientRect()
    return { left: left - outer.left, top: top - outer.top, width, height }
  }

  function check(event: Event) {
    if (isPlacing) return
    const wanted = (event as CustomEvent<CropRect>).detail
    const box = pictureBox()
    const isAllowed =
      !canvas.disabled &&
      Math.min(wanted.width, wanted.height) >= 1 &&
      wanted.x >= box.left - SLACK &&
      wanted.y >= box.top - SLACK &&
      wanted.x + wanted.width <= box.left + box.width + SLACK &&
      wanted.y + wanted.height <= box.top + box.height + SLACK
    if (!isAllowed) return event.preventDefault()
    const x = Math.max(0, (wanted.x - box.left) / box.width)
    const y = Math.max(0, (wanted.y - box.top) / box.height)
    onChange({
      x,
      y,
      width: Math.min(1 - x, wanted.width / box.width),
      height: Math.min(1 - y, wanted.height / box.height),
    })
  }
}
