import { encode } from 'uqr'

/** Empty modules on every side, without which readers do not find the code. */
const QUIET_ZONE = 4

/**
 * Draws a QR code on a new canvas, at least `smallestSide` pixels wide. Its modules are whole pixels, so that it prints sharply.
 */
export function drawQrCode(text: string, smallestSide: number) {
  const { data, size: modules } = encode(text, { ecc: 'M', boostEcc: false, border: 0 })
  const scale = Math.ceil(smallestSide / (modules + 2 * QUIET_ZONE))
  const width = (modules + 2 * QUIET_ZONE) * scale
  const canvas = Object.assign(document.createElement('canvas'), { width, height: width })
  draw(canvas.getContext('2d')!, data, scale)
  return { canvas, modules, scale }
}

function draw(context: CanvasRenderingContext2D, data: boolean[][], scale: number) {
  context.fillStyle = '#fff'
  context.fillRect(0, 0, context.canvas.width, context.canvas.height)
  context.fillStyle = '#000'
  data.forEach((row, y) =>
    row.forEach((isDark, x) => {
      if (isDark) context.fillRect((x + QUIET_ZONE) * scale, (y + QUIET_ZONE) * scale, scale, scale)
    }),
  )
}
