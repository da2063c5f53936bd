/*
 * Checks the header reader against tiny files built byte by byte, so that no real pictures are
 * needed. The valid samples describe the same picture of 300 by 200 in different formats, and the
 * others must fail with the message that fits. A second group checks how links to stored photos
 * become thumbnail addresses.
 */
import { describe, expect, it } from 'vitest'
import { driveThumbnailUrl } from './driveThumbnail'
import { ANIMATED_IMAGE, readRasterImageHeader, UNREADABLE_IMAGE } from './imageFile'

const bytes = (...parts: (string | number[])[]) =>
  Uint8Array.from(
    parts.flatMap((part) => (typeof part === 'string' ? [...part].map((c) => c.charCodeAt(0)) : part)),
  )
const zeros = (count: number) => Array<number>(count).fill(0)

const PNG = '\x89PNG\r\n\x1a\n'
/**
 * The length 13 covers width, height and five more bytes; the nine zeros are those five and the
 * four of the checksum. 0x012c is 300.
 */
const ihdr = bytes([0, 0, 0, 13], 'IHDR', [0, 0, 1, 0x2c, 0, 0, 0, 200], zeros(9))
/**
 * The eight zeros at the end read as an empty chunk with an unknown name, which the reader has to
 * step over.
 */
const riff = (...chunks: (string | number[])[]) => bytes('RIFF', zeros(4), 'WEBP', ...chunks, zeros(8))
/**
 * Sizes are stored minus one, lowest byte first: 0x2b, 1, 0 is 299, for a width of 300.
 */
const vp8x = (flags: number) => [10, 0, 0, 0, flags, 0, 0, 0, 0x2b, 1, 0, 199, 0, 0]
const frame = [0xff, 0xc2, 0, 8, 8, 0, 200, 1, 0x2c, 1]

describe('readRasterImageHeader', () => {
  // The upper two bits of a VP8 side aren't part of the size: 0x412c has to be masked to 0x012c.
  // The JPEG puts a 0xc4 segment, which is no frame, and a fill byte before its frame.
  it.each([
    ['image/png', bytes(PNG, [...ihdr])],
    ['image/webp', riff('VP8X', vp8x(0))],
    ['image/webp', riff('VP8 ', [10, 0, 0, 0, 0, 0, 0, 0x9d, 1, 0x2a, 0x2c, 0x41, 200, 0x40])],
    // WebP pads a chunk of odd length by one byte, and stores width and height minus one in 14 bits each.
    ['image/webp', riff('ICCP', [1, 0, 0, 0, 7, 0], 'VP8L', [5, 0, 0, 0, 0x2f, 0x2b, 0xc1, 0x31, 0])],
    ['image/jpeg', bytes([0xff, 0xd8, 0xff, 0xc4, 0, 3, 0, 0xff], frame)],
  ])('reads a still %s', (type, file) =>
    expect(readRasterImageHeader(file)).toEqual({ type, width: 300, height: 200 }),
  )

  it.each([
    ['an animated PNG', bytes(PNG, [...ihdr], zeros(4), 'acTL', zeros(4)), ANIMATED_IMAGE],
    ['an animated WebP', riff('VP8X', vp8x(2)), ANIMATED_IMAGE],
    ['a PNG cut off inside a chunk', bytes(PNG, [...ihdr], [0, 0, 1, 0], 'IDAT', zeros(9)), UNREADABLE_IMAGE],
    ['a JPEG without a frame', bytes([0xff, 0xd8, 0xff, 0xda, 0, 4, 0, 0]), UNREADABLE_IMAGE],
    ['a JPEG cut off in a length', bytes([0xff, 0xd8, 0xff, 0xff, 0xe0, 1]), UNREADABLE_IMAGE],
    ['a GIF', bytes('GIF89a', zeros(40)), UNREADABLE_IMAGE],
    ['nothing', bytes(), UNREADABLE_IMAGE],
  ])('refuses %s', (_what, file, message) => expect(() => readRasterImageHeader(file)).toThrow(message))
})

describe('addresses of stored photos', () => {
  const shared = 'https://drive.google.com/file/d/1aB_c-2345678/view?usp=sharing'
  const elsewhere = 'https://photos.example/d/1234567890123?id=1234567890123'

  // An address elsewhere stays unchanged even if it has parts that look like a file key.
  it.each([
    [shared, 'https://drive.google.com/thumbnail?id=1aB_c-2345678&sz=w80-h80'],
    [' 1aB_c-2345678 ', 'https://drive.google.com/thumbnail?id=1aB_c-2345678&sz=w80-h80'],
    [elsewhere, elsewhere],
    ['/media/d/photo.jpg', '/media/d/photo.jpg'],
    ['data:image/png;base64,AA/d/AAAAAAAAAAA', 'data:image/png;base64,AA/d/AAAAAAAAAAA'],
    [null, ''],
  ])('thumbnail of %j', (link, address) => expect(driveThumbnailUrl(link, 'w80-h80')).toBe(address))
})
