/*
 * Checks the limits, sizes and names of profile photos, with faked file sizes and a stub in place
 * of a real canvas.
 */
import { expect, it } from 'vitest'
import { exportCroppedPhoto, fitPhotoDimensions, formatFileSize, validatePhotoFile } from './profilePhoto'

/**
 * Overrides the `size` of a one-byte file, so that the limit can be tested without allocating 25
 * MB.
 */
const sized = (name: string, type: string, size: number) =>
  Object.defineProperty(new File(['x'], name, { type }), 'size', { value: size })

// Without a type the extension decides, in capitals too. A given type outweighs the name, so
// `a.jpg` with `image/heic` is refused. Exactly 25 MB, or 26,214,400 bytes, still passes.
it.each([
  [sized('a.JPG', '', 1), undefined],
  [sized('a.png', 'image/png', 26_214_400), undefined],
  [sized('a.png', 'image/png', 26_214_401), '25MB 이하'],
  [sized('a.heic', 'image/heic', 1), 'JPG, PNG, WebP 사진을 선택해 주세요.'],
  [sized('a.jpg', 'image/heic', 1), 'JPG, PNG, WebP 사진을 선택해 주세요.'],
  [sized('a.webp', 'image/webp', 0), '비어 있는 파일'],
  [null, '사진을 선택해 주세요.'],
])('checks a chosen file', (file, problem) => {
  const check = () => validatePhotoFile(file)
  if (problem) expect(check).toThrow(problem)
  else expect(check).not.toThrow()
})

it('fits photos without enlarging them', () => {
  // 6,000 × 4,096 / 10,000 is 2,457.6, which is rounded down.
  expect(fitPhotoDimensions(10_000, 6_000, 4096)).toEqual({ width: 4096, height: 2457 })
  expect(fitPhotoDimensions(500, 300)).toEqual({ width: 500, height: 300 })
  // The short side would round down to 0 and is raised to 1.
  expect(fitPhotoDimensions(9_000, 1)).toEqual({ width: 1024, height: 1 })
  expect(fitPhotoDimensions(1122, 1122)).toEqual({ width: 1024, height: 1024 })
  expect(() => fitPhotoDimensions(0, 10)).toThrow('사진 영역을 확인해 주세요.')
})

it('names the result after the chosen file and limits its size', async () => {
  const canvas = (size: number) =>
    ({ toBlob: (take: (blob: Blob) => void) => take(new Blob([new Uint8Array(size)])) }) as HTMLCanvasElement
  const names = await Promise.all(
    ['my.photo.png', '.png', ''].map(async (name) => (await exportCroppedPhoto(canvas(1), name)).name),
  )
  // Only the last extension is replaced. `.png` has nothing before it, so it falls back to `photo`
  // like an empty name.
  expect(names).toEqual(['my.photo.jpg', 'photo.jpg', 'photo.jpg'])
  await expect(exportCroppedPhoto(canvas(5_242_881), 'a')).rejects.toThrow('5MB를 초과')
})

it('labels file sizes', () => {
  // One byte below 1 MB still reads in KB, and an empty file is raised to 1KB.
  expect([0, 1_048_575, 1_048_576].map(formatFileSize)).toEqual(['1KB', '1024KB', '1.0MB'])
})
