import { beforeEach, vi } from 'vitest'
import { readRasterImageHeader } from '@/utils/imageFile'

/** Returns a file with the header of a PNG or JPEG of this size, filled up with zeros. */
export function picture(
  type: 'png' | 'jpeg',
  width: number,
  height: number,
  name = 'a.b.png',
  bytes = 2_000,
) {
  const content = new DataView(new ArrayBuffer(bytes))
  const write = (at: number, values: number[]) =>
    values.forEach((value, i) => content.setUint8(at + i, value))
  if (type === 'png') {
    write(0, [0x89, 0x50, 0x4e, 0x47, 13, 10, 26, 10, 0, 0, 0, 13, 0x49, 0x48, 0x44, 0x52])
    content.setUint32(16, width)
    content.setUint32(20, height)
    write(33, [0, 0, 0, 0, 0x49, 0x45, 0x4e, 0x44])
  } else {
    write(0, [0xff, 0xd8, 0xff, 0xc0, 0, 8, 8])
    content.setUint16(7, height)
    content.setUint16(9, width)
  }
  return new File([content.buffer], name, { type: `image/${type}`, lastModified: 7 })
}

/** Replaces the browser's functions for decoding, drawing and encoding pictures, which the test page lacks. */
export function usePictureDrawing() {
  const drawing = { encodedBytes: 0, painted: vi.fn(), release: vi.fn() }
  beforeEach(() => {
    drawing.encodedBytes = 1_000
    drawing.painted.mockClear()
    drawing.release.mockClear()
    vi.stubGlobal('createImageBitmap', async (file: File) => {
      const { width, height } = readRasterImageHeader(new Uint8Array(await file.arrayBuffer()))
      return { width, height, close: drawing.release }
    })
    const context = {
      fillRect: () => drawing.painted('white'),
      drawImage: () => drawing.painted('picture'),
    }
    vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(context as never)
    vi.spyOn(HTMLCanvasElement.prototype, 'toBlob').mockImplementation((take, type) =>
      take(new Blob([new Uint8Array(drawing.encodedBytes)], { type })),
    )
  })
  return drawing
}
