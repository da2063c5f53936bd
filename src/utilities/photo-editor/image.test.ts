/*
 * Checks the parts of the photo editor that need no canvas: file and pixel limits, crop geometry,
 * output size and file names. Many cases sit exactly on a limit or just past it.
 */
import { describe, expect, it } from 'vitest'
import {
  centredCropRect,
  checkPhotoPixels,
  editedPhotoFileName,
  fullCropRect,
  planPhotoOutput,
  rotateCropRect,
  validateEditablePhoto,
} from './image'

const size = (width: number, height: number) => ({ width, height })
const BOUND = '긴 쪽 길이를 1~4,096px 사이의 정수로 입력해 주세요.'

// A row without a message must pass. That row has no type, so its upper-case extension decides,
// and its size equals the limit.
it.each([
  ['a.heic', 'image/heic', 1, /JPG, PNG, WebP 사진을 선택/],
  ['a.jpg', '', 0, /비어 있는 파일/],
  ['a.jpg', 'image/jpeg', 20 * 1024 * 1024 + 1, /20MB 이하/],
  ['a.PNG', '', 20 * 1024 * 1024, undefined],
])('checks the file %s (%s, %s bytes)', (name, type, bytes, message) => {
  const file = new File([new Uint8Array(bytes)], name, { type })
  if (message) expect(() => validateEditablePhoto(file)).toThrow(message)
  else expect(() => validateEditablePhoto(file)).not.toThrow()
})

// 8000 × 3000 is exactly 24,000,000 pixels. The next two rows each break one limit: the side, then
// the pixel count with 24,006,000.
it.each([
  [8000, 3000, true],
  [8001, 100, false],
  [6000, 4001, false],
  [0, 10, false],
])('accepts %s × %s pixels: %s', (width, height, isAccepted) => {
  const check = () => checkPhotoPixels(size(width, height))
  if (isAccepted) expect(check).not.toThrow()
  else expect(check).toThrow()
})

describe('crops', () => {
  it('finds the largest centred part of a ratio', () =>
    expect(centredCropRect(size(4000, 3000), 1)).toEqual({ x: 0.125, y: 0, width: 0.75, height: 1 }))

  it('stays inside the image despite rounding', () => {
    // The ratio is the image's own, so each crop should cover everything, and a tiny
    // floating-point error could push it past an edge. The uneven steps give many such divisions.
    for (let width = 4000; width < 4700; width += 13)
      for (let height = 3000; height < 3600; height += 11) {
        let crop = centredCropRect(size(width, height), width / height)
        for (const turns of [0, 1, 2, 3]) {
          expect(() => planPhotoOutput(size(width, height), turns, crop, 1920)).not.toThrow()
          crop = rotateCropRect(crop)
        }
      }
    const original = centredCropRect(size(4624, 3472), 4624 / 3472)
    expect(Math.min(original.x, original.y)).toBeGreaterThanOrEqual(0)
  })

  it('rotates with the image', () => {
    // The new x is 1 - 0.2 - 0.4 = 0.4 and the new y is the old x. Fixed decimals hide
    // floating-point noise.
    const { x, y, width, height } = rotateCropRect({ x: 0.1, y: 0.2, width: 0.3, height: 0.4 })
    expect([x, y, width, height].map((value) => value.toFixed(3))).toEqual([
      '0.400',
      '0.100',
      '0.400',
      '0.300',
    ])
  })
})

// 4096 leaves the 4000 × 3000 photo at its own size, since photos are not enlarged. '1920.0' fails
// because only digits are accepted.
it.each([
  [1920, size(1920, 1440)],
  ['4096', size(4000, 3000)],
  ['1920.0', BOUND],
  [0, BOUND],
  [4097, BOUND],
])('plans a long side of %s', (longSide, expected) => {
  const plan = () => planPhotoOutput(size(4000, 3000), 0, fullCropRect(), longSide)
  if (typeof expected === 'string') expect(plan).toThrow(expected)
  else expect(plan()).toMatchObject(expected)
})

it.each([
  ['여름 캠프.HEIC.png', 'image/jpeg', '여름 캠프.HEIC-편집.jpg'],
  ['???.png', 'image/png', '___-편집.png'],
  ['', 'image/webp', 'photo-편집.webp'],
])('names the result of "%s"', (name, type, expected) =>
  expect(editedPhotoFileName(name, type)).toBe(expected),
)
