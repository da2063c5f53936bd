import { describe, expect, it, vi } from 'vitest'
import { picture, usePictureDrawing } from '../../../tests/pictures'
import { hasHiddenData } from './hiddenData'
import { prepareHomepagePhoto } from './photo'

const MIB = 1024 * 1024
const bytes = (...parts: (string | readonly number[])[]) =>
  Uint8Array.from(
    parts.flatMap((part) => (typeof part === 'string' ? [...part].map((c) => c.charCodeAt(0)) : [...part])),
  )

describe('hasHiddenData', () => {
  const ihdr = ['\x89PNG\r\n\x1a\n', [0, 0, 0, 0], 'IHDR', [0, 0, 0, 0]] as const
  const chunk = (name: string) => [[0, 0, 0, 2], name, [1, 2, 3, 4, 5, 6]] as const
  const riff = (size: number, ...chunks: (string | number[])[]) =>
    bytes('RIFF', [size, 0, 0, 0], 'WEBP', ...chunks)
  const segment = (marker: number, text: string) => [[0xff, marker, 0, text.length + 2], text] as const
  const scan = [0xff, 0xda, 0, 3, 1, 7, 0xff, 0, 0xff, 0xd1, 8]

  it.each([
    ['image/png', bytes(...ihdr, ...chunk('IDAT'), ...chunk('IEND')), false],
    ['image/png', bytes(...ihdr, ...chunk('eXIf'), ...chunk('IEND')), true],
    ['image/png', bytes(...ihdr, ...chunk('IEND'), 'more'), true],
    ['image/webp', riff(14, 'VP8L', [1, 0, 0, 0, 9, 0]), false],
    ['image/webp', riff(14, 'XMP ', [1, 0, 0, 0, 9, 0]), true],
    ['image/webp', riff(14, 'VP8L', [1, 0, 0, 0, 9, 0], 'more'), true],
    ['image/jpeg', bytes([0xff, 0xd8], ...segment(0xe0, 'JFIF\0'), scan, [0xff, 0xd9]), false],
    ['image/jpeg', bytes([0xff, 0xd8], ...segment(0xe2, 'ICC_PROFILE'), scan, scan, [0xff, 0xd9]), false],
    ['image/jpeg', bytes([0xff, 0xd8], ...segment(0xe1, 'Exif\0\0'), scan, [0xff, 0xd9]), true],
    ['image/jpeg', bytes([0xff, 0xd8], ...segment(0xe2, 'MPF\0'), scan, [0xff, 0xd9]), true],
    ['image/jpeg', bytes([0xff, 0xd8], scan, [0xff, 0xd9, 0xff, 0xd8, 0xff, 0xd9]), true],
    ['image/jpeg', bytes([0xff, 0xd8], scan), true],
  ])('%s %#', (type, file, hidden) => expect(hasHiddenData(file, type)).toBe(hidden))
})

describe('prepareHomepagePhoto', () => {
  const drawing = usePictureDrawing()
  const plain = (width: number, height: number, size?: number) => {
    const file = picture('png', width, height, 'a.b.png', size ?? 45)
    return file
  }

  it('keeps a small photo without hidden data unchanged', async () => {
    const file = plain(1200, 900)
    expect(await prepareHomepagePhoto(file)).toEqual({ file, width: 1200, height: 900, originalBytes: 45 })
    expect(drawing.release).toHaveBeenCalled()
  })

  it.each([
    ['one that a camera has written more into', plain(1200, 900, 600), 1200, 900],
    ['a large one', plain(4000, 3000), 1920, 1440],
  ])('redraws %s', async (_what, file, width, height) => {
    const photo = await prepareHomepagePhoto(file)
    expect(photo).toMatchObject({ width, height, originalBytes: file.size })
    expect(photo.file).toMatchObject({ name: 'a.b.webp', type: 'image/webp', size: 1_000, lastModified: 7 })
  })

  it('scales a heavy photo down in five steps at most', async () => {
    drawing.encodedBytes = 2 * MIB + 1
    await expect(prepareHomepagePhoto(plain(4000, 3000))).rejects.toThrow('사진 용량을 줄이지 못했습니다.')
    expect(drawing.painted).toHaveBeenCalledTimes(5)
    expect(drawing.release).toHaveBeenCalledOnce()
  })

  it('writes a JPEG if the browser can’t write WebP', async () => {
    vi.mocked(HTMLCanvasElement.prototype.toBlob).mockImplementation((take, type) =>
      take(new Blob(['x'], { type: type === 'image/jpeg' ? type : 'image/png' })),
    )
    expect((await prepareHomepagePhoto(picture('jpeg', 9, 9, '.jpg'))).file.name).toBe('photo.jpg')
    expect((await prepareHomepagePhoto(plain(2000, 9))).file.name).toBe('a.b.png')
  })

  it.each([
    ['no file', undefined, '비어 있지 않은 사진을 선택해 주세요.'],
    ['an empty file', new File([], 'a.png'), '비어 있지 않은 사진을 선택해 주세요.'],
    [
      'more than 10 MB',
      new File([new Uint8Array(10 * MIB + 1)], 'a.png'),
      '10MB 이하의 사진을 선택해 주세요.',
    ],
    ['a PDF', new File(['x'], 'a.pdf'), 'JPG, PNG, WebP 사진을 선택해 주세요.'],
    [
      'another type than declared',
      new File([picture('jpeg', 9, 9)], 'a.png', { type: 'image/png' }),
      '사진 형식',
    ],
    ['64 million pixels', plain(8000, 8000), '사진 해상도가 너무 큽니다.'],
    ['a side of more than 16,000 px', plain(16_001, 9), '사진 해상도가 너무 큽니다.'],
  ])('refuses %s', async (_what, file, message) => {
    await expect(prepareHomepagePhoto(file)).rejects.toThrow(message)
  })

  it('stops when cancelled, and keeps nothing', async () => {
    const stopping = new AbortController()
    vi.mocked(HTMLCanvasElement.prototype.toBlob).mockImplementation((take, type) => {
      stopping.abort()
      take(new Blob(['x'], { type }))
    })
    await expect(prepareHomepagePhoto(plain(9, 9), stopping)).rejects.toMatchObject({ name: 'AbortError' })
    expect(drawing.release).toHaveBeenCalledOnce()
  })
})
