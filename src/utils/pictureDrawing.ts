import { ClientError } from './clientError'

interface PictureOptions {
  width: number
  height: number
  type: string
  quality?: number
  /** Message if there is no canvas of this size. */
  unsupported?: string
  /** Message if the browser can't encode the picture. */
  failure?: string
}

/** Draws a picture smoothly and encodes it. Transparent parts become white in a JPEG. */
export async function drawPicture(
  { width, height, type, quality, unsupported, failure }: PictureOptions,
  draw: (context: CanvasRenderingContext2D) => void,
) {
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  try {
    const context = canvas.getContext('2d')
    if (!context) throw new ClientError(unsupported ?? '이 브라우저에서는 사진을 편집할 수 없습니다.')
    if (type === 'image/jpeg') {
      context.fillStyle = '#fff'
      context.fillRect(0, 0, width, height)
    }
    context.imageSmoothingEnabled = true
    context.imageSmoothingQuality = 'high'
    draw(context)
    return await encodeCanvas(canvas, type, quality, failure)
  } finally {
    releaseCanvas(canvas)
  }
}

export async function encodeCanvas(
  canvas: HTMLCanvasElement,
  type: string,
  quality?: number,
  failure = '사진을 변환하지 못했습니다. 다시 시도해 주세요.',
) {
  const blob = await new Promise<Blob | null>((done) => canvas.toBlob(done, type, quality))
  if (!blob) throw new ClientError(failure)
  return blob
}

/** Frees the pixels at once instead of at the next garbage collection. */
export function releaseCanvas(canvas: HTMLCanvasElement) {
  canvas.width = canvas.height = 0
}
