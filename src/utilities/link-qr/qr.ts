/*
 * Normalizes a web address, draws it as a QR code and encodes it as a PNG, releasing the canvas
 * whether encoding succeeds or fails.
 */
import { encodeCanvas, releaseCanvas } from '@/utils/pictureDrawing'
import { drawQrCode } from '@/utils/qrCode'
import { normalizeQrUrl } from './link'

const SMALLEST_SIDE = 1024

/** Returns a square PNG, large enough for print. */
export async function renderQrPng(address: string) {
  const href = normalizeQrUrl(address)
  const { canvas, modules, scale } = drawQrCode(href, SMALLEST_SIDE)
  const { width } = canvas
  try {
    const blob = await encodeCanvas(
      canvas,
      'image/png',
      undefined,
      'QR 이미지를 만들지 못했습니다. 다시 시도해 주세요.',
    )
    // The normalized address is returned, so callers can store what the code contains.
    return { href, blob, width, modules, scale }
  } finally {
    releaseCanvas(canvas)
  }
}
