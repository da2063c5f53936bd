import { expect, it, vi } from 'vitest'
import { picture, usePictureDrawing } from '../../../tests/pictures'
import { prepareExtensionImage, type ExtensionImageKind } from './extensionImage'

const drawing = usePictureDrawing()

// The test pictures hold 2,000 bytes. An encoded size of 3,000 therefore keeps an exam picture
// that wasn't reduced, while 1,000 replaces it. At 3000 by 1000 the longest side becomes 2,000 and
// the other 666.67, which is expected as 666.
it.each([
  ['a small picture stays as it is', 'exam', picture('png', 1200, 900), 3_000, 'a.b.png', 1200, 900],
  ['a heavy one is encoded anew', 'exam', picture('png', 1200, 900), 1_000, 'a.b.png', 1200, 900],
  ['a large one is reduced', 'exam', picture('png', 3000, 1000, '표.png'), 3_000, '표.png', 2000, 666],
  ['a portrait is a small JPEG', 'reference', picture('png', 1200, 900), 3_000, 'a.b.jpg', 480, 360],
] as const)('%s', async (_case, kind, file, encoded, name, width, height) => {
  drawing.encodedBytes = encoded
  const image = await prepareExtensionImage(file, kind)
  expect(image).toMatchObject({ width, height, originalBytes: 2_000, file: { name, lastModified: 7 } })
  expect(image.file === file).toBe(_case.includes('stays'))
  // JPEG has no transparency: without a white background those areas would be black.
  expect(drawing.painted.mock.calls.flat()).toEqual(kind === 'reference' ? ['white', 'picture'] : ['picture'])
  expect(drawing.release).toHaveBeenCalledOnce()
  // The second call must return the very same object, so the result comes from the cache and isn't
  // drawn again.
  expect(await prepareExtensionImage(file, kind)).toBe(image)
})

/**
 * Relabels a file without changing its bytes: JPEG content passes as a PNG until its header is
 * read.
 */
const typed = (file: File, type: string) => new File([file], file.name, { type })
// The sizes lie just past each limit: one byte over 5 MB, one pixel over 16,000 on a side, and
// 10,000 × 6,001 = 60,010,000 pixels.
it.each([
  [new File([], 'a.png', { type: 'image/png' }), '비어 있지 않은 이미지를 선택해 주세요.'],
  [picture('png', 9, 9, 'a.png', 5_242_881), '5MB 이하의 이미지를 선택해 주세요.'],
  [new File(['x'], 'a.gif'), 'JPG·PNG·WEBP 이미지를 선택해 주세요.'],
  [typed(picture('jpeg', 9, 9), 'image/png'), '이미지 형식을 확인해 주세요.'],
  [picture('png', 16_001, 9), '해상도가 너무 큽니다.'],
  [picture('png', 10_000, 6_001), '해상도가 너무 큽니다.'],
])('explains why a file is rejected: %#', async (file, sentence) => {
  await expect(prepareExtensionImage(file, 'exam')).rejects.toThrow(sentence)
})

it("reports a picture as too large only if it can't be reduced enough", async () => {
  const file = picture('jpeg', 1200, 900)
  // The limit applies to the encoded result here, and exactly 5,242,880 bytes still pass. The
  // failed attempt leaves nothing in the cache, so the same file can be tried again.
  drawing.encodedBytes = 5_242_881
  await expect(prepareExtensionImage(file, 'reference')).rejects.toThrow('이미지 용량이 큽니다.')
  drawing.encodedBytes = 5_242_880
  expect((await prepareExtensionImage(file, 'reference')).file.size).toBe(5_242_880)
})

it('stops between its steps when aborted', async () => {
  const stopped = new AbortController()
  vi.stubGlobal('createImageBitmap', async () => {
    // Aborting during decoding means that the check right after it throws: the bitmap is released
    // once and nothing is painted.
    stopped.abort()
    return { width: 9, height: 9, close: drawing.release }
  })
  const work = prepareExtensionImage(picture('png', 9, 9), 'exam' as ExtensionImageKind, stopped.signal)
  await expect(work).rejects.toMatchObject({ name: 'AbortError', message: '이미지 처리를 중지했습니다.' })
  expect([drawing.release.mock.calls.length, drawing.painted.mock.calls.length]).toEqual([1, 0])
})
