import { encode } from 'uqr'
import { ClientError } from '@/utils/clientError'
import { normalizeQrUrl } from './link'

const QUIET_ZONE = 4
const SMALLEST_SIDE = 1024

/** A square PNG, large enough for print, whose modules are whole pixels. */
export async function renderQrPng(address: string) {
  const href = normalizeQrUrl(address)
  const { data, size: modules } = encode(href, { ecc: 'M', boostEcc: false, border: 0 })
  const scale = Math.ceil(SMALLEST_SIDE / (modules + 2 * QUIET_ZONE))
  const width = (modules + 2 * QUIET_ZONE) * scale
  const canvas = Object.assign(document.createElement('canvas'), { width, height: width })
  try {
    draw(canvas.getContext('2d')!, data, scale)
    const blob = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/png'))
    if (blob?.type !== 'image/png')
      throw new ClientError('QR 이미지를 만들지 못했습니다. 다시 시도해 주세요.')
    return { href, blob, width, modules, scale }
  } finally {
    canvas.width = canvas.height = 0
  }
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
