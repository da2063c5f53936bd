import { beforeEach, expect, it, vi } from 'vitest'
import { prepareExtensionImage, type ExtensionImageKind } from './extensionImage'

const painted = vi.fn()
let size = [0, 0]
let encodedBytes = 0
const release = vi.fn()

beforeEach(() => {
  encodedBytes = 1_000
  painted.mockClear()
  release.mockClear()
  vi.stubGlobal('createImageBitmap', async () => ({ width: size[0], height: size[1], close: release }))
  const context = { fillRect: () => painted('white'), drawImage: () => painted('picture') }
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(context as never)
  vi.spyOn(HTMLCanvasElement.prototype, 'toBlob').mockImplementation((take, type) =>
    take(new Blob([new Uint8Array(encodedBytes)], { type })),
  )
})

/** The first bytes of a PNG or JPEG of a size, filled up to a length. */
function picture(type: 'png' | 'jpeg', width: number, height: number, name = 'a.b.png', bytes = 2_000) {
  size = [width, height]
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

it.each([
  ['a small picture stays as it is', 'exam', picture('png', 1200, 900), 3_000, 'a.b.png', 1200, 900],
  ['a heavy one is encoded anew', 'exam', picture('png', 1200, 900), 1_000, 'a.b.png', 1200, 900],
  ['a large one is reduced', 'exam', picture('png', 3000, 1000, '표.png'), 3_000, '표.png', 2000, 666],
  ['a portrait is a small JPEG', 'reference', picture('png', 1200, 900), 3_000, 'a.b.jpg', 480, 360],
] as const)('%s', async (_case, kind, file, encoded, name, width, height) => {
  size = width === 2000 ? [3000, 1000] : [1200, 900]
  encodedBytes = encoded
  const image = await prepareExtensionImage(file, kind)
  expect(image).toMatchObject({ width, height, originalBytes: 2_000, file: { name, lastModified: 7 } })
  expect(image.file === file).toBe(_case.includes('stays'))
  // What is transparent must not become black in a JPEG.
  expect(painted.mock.calls.flat()).toEqual(kind === 'reference' ? ['white', 'picture'] : ['picture'])
  expect(release).toHaveBeenCalledOnce()
  expect(await prepareExtensionImage(file, kind)).toBe(image)
})

const typed = (file: File, type: string) => new File([file], file.name, { type })
it.each([
  [new File([], 'a.png', { type: 'image/png' }), '비어 있지 않은 이미지를 선택해 주세요.'],
  [picture('png', 9, 9, 'a.png', 5_242_881), '5MB 이하의 이미지를 선택해 주세요.'],
  [new File(['x'], 'a.gif'), 'JPG·PNG·WEBP 이미지를 선택해 주세요.'],
  [typed(picture('jpeg', 9, 9), 'image/png'), '이미지 형식을 확인해 주세요.'],
  [picture('png', 16_001, 9), '해상도가 너무 큽니다.'],
  [picture('png', 10_000, 6_001), '해상도가 너무 큽니다.'],
])('refuses a file with a sentence that helps: %#', async (file, sentence) => {
  await expect(prepareExtensionImage(file, 'exam')).rejects.toThrow(sentence)
})

it('says that a picture is too heavy only when no smaller one could be made', async () => {
  const file = picture('jpeg', 1200, 900)
  encodedBytes = 5_242_881
  await expect(prepareExtensionImage(file, 'reference')).rejects.toThrow('이미지 용량이 큽니다.')
  encodedBytes = 5_242_880
  expect((await prepareExtensionImage(file, 'reference')).file.size).toBe(5_242_880)
})

it('stops between its steps', async () => {
  const stopped = new AbortController()
  vi.stubGlobal('createImageBitmap', async () => {
    stopped.abort()
    return { width: 9, height: 9, close: release }
  })
  const work = prepareExtensionImage(picture('png', 9, 9), 'exam' as ExtensionImageKind, stopped.signal)
  await expect(work).rejects.toMatchObject({ name: 'AbortError', message: '이미지 처리를 중지했습니다.' })
  expect([release.mock.calls.length, painted.mock.calls.length]).toEqual([1, 0])
})
