/*
 * Finds the format and size of a picture from its first bytes and structure, so that a caller can
 * refuse it before decoding. The signature picks one of three readers, which walk through the
 * chunks or segments and return what they found. An animation, a missing size or a broken
 * structure ends in a `ClientError` with a message for the user. The size limit is a separate
 * check that the caller has to make.
 */
import { ClientError } from './clientError'

export const UNREADABLE_IMAGE = '사진을 읽을 수 없습니다. 손상되지 않은 JPG, PNG, WebP 사진을 선택해 주세요.'
export const ANIMATED_IMAGE = '움직이는 사진은 지원하지 않습니다. 정지된 JPG, PNG, WebP 사진을 선택해 주세요.'

const MOST_PIXELS = 60_000_000
/**
 * Limits a side on its own, because a picture of 20,000 by 10 has few pixels and would pass the
 * other limit.
 */
const LONGEST_SIDE = 16_000

interface RasterImageHeader {
  type: 'image/png' | 'image/webp' | 'image/jpeg'
  width: number
  height: number
}
type Finding = { width?: number; height?: number; animated?: boolean }

/** Reads the format and size of a still picture from its header, without decoding it. */
export function readRasterImageHeader(bytes: Uint8Array): RasterImageHeader {
  // The array may be a part of a larger buffer, so the view needs its offset and length.
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  const text = (at: number, length: number) => String.fromCharCode(...bytes.subarray(at, at + length))
  const [type, read] =
    bytes.length >= 24 && text(0, 8) === '\x89PNG\r\n\x1a\n' && text(12, 4) === 'IHDR'
      ? (['image/png', readPng] as const)
      : bytes.length >= 30 && text(0, 4) === 'RIFF' && text(8, 4) === 'WEBP'
        ? (['image/webp', readWebp] as const)
        : bytes.length >= 4 && text(0, 2) === '\xff\xd8'
          ? (['image/jpeg', readJpeg] as const)
          : unreadable()
  const { width, height, animated } = read(view, text)
  if (animated) throw new ClientError(ANIMATED_IMAGE)
  // A size of 0 counts as missing, too.
  return width && height ? { type, width, height } : unreadable()
}

/** Check this before decoding: a small file can contain a picture that fills the memory. */
export const isTooLargeToDecode = ({ width, height }: { width: number; height: number }) =>
  width * height > MOST_PIXELS || Math.max(width, height) > LONGEST_SIDE

type ReadText = (at: number, length: number) => string

function readPng(view: DataView, text: ReadText): Finding {
  const found: Finding = { width: view.getUint32(16), height: view.getUint32(20) }
  // A chunk has 12 bytes besides its data: length, name and checksum. The walk goes on after the
  // size is known, because an `acTL` chunk further on marks an animation.
  for (let at = 8; at + 12 <= view.byteLength;) {
    const name = text(at + 4, 4)
    const end = at + 12 + view.getUint32(at)
    if (end > view.byteLength) unreadable()
    if (name === 'acTL') found.animated = true
    if (name === 'IEND') break
    at = end
  }
  return found
}

function readWebp(view: DataView, text: ReadText): Finding {
  const found: Finding = {}
  // Reads 24 bits, lowest byte first. `DataView` has no method for that.
  const uint24 = (at: number) => view.getUint16(at, true) | (view.getUint8(at + 2) << 16)
  for (let at = 12; at + 8 <= view.byteLength;) {
    const name = text(at, 4)
    const size = view.getUint32(at + 4, true)
    const data = at + 8
    // Must come before the reads below, which rely on the chunk's data being inside the file.
    if (data + size > view.byteLength) unreadable()
    if (name === 'VP8X' && size >= 10) {
      if (view.getUint8(data) & 2) found.animated = true
      // The size in VP8X is that of the whole canvas. The branches for VP8 and VP8L therefore
      // leave a width that is already known alone.
      found.width = uint24(data + 4) + 1
      found.height = uint24(data + 7) + 1
    } else if (name === 'ANIM' || name === 'ANMF') {
      found.animated = true
    } else if (!found.width && name === 'VP8 ' && size >= 10 && text(data + 3, 3) === '\x9d\x01\x2a') {
      found.width = view.getUint16(data + 6, true) & 0x3fff
      found.height = view.getUint16(data + 8, true) & 0x3fff
    } else if (!found.width && name === 'VP8L' && size >= 5 && view.getUint8(data) === 0x2f) {
      // The lower 14 bits hold the width minus one, the next 14 the height minus one: 0x0031c12b
      // gives 299 and 199, so 300 by 200.
      const bits = view.getUint32(data + 1, true)
      found.width = (bits & 0x3fff) + 1
      found.height = ((bits >>> 14) & 0x3fff) + 1
    }
    // Chunks start at even positions: one with 5 bytes of data is followed by a padding byte that
    // its size doesn't count.
    at = data + size + (size % 2)
  }
  return found
}

function readJpeg(view: DataView): Finding {
  let at = 2
  while (at + 4 <= view.byteLength) {
    if (view.getUint8(at) !== 0xff) unreadable()
    // A marker may be preceded by any number of 0xff fill bytes.
    while (at < view.byteLength && view.getUint8(at) === 0xff) at++
    if (at >= view.byteLength) break
    const marker = view.getUint8(at++)
    // Compressed data or the end of the picture follows, so no frame header is expected any more.
    if (marker === 0xd9 || marker === 0xda) break
    // These markers stand alone, without a length.
    if (marker === 0x01 || (marker >= 0xd0 && marker <= 0xd7)) continue
    // The length includes its own two bytes, so less than 2 is invalid. The 0 stands for a file
    // that ends here.
    const length = at + 2 <= view.byteLength ? view.getUint16(at) : 0
    if (length < 2 || at + length > view.byteLength) unreadable()
    // The three excluded markers lie in the same range but don't begin a frame.
    const startsFrame = marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker)
    if (startsFrame)
      return length < 8 ? unreadable() : { height: view.getUint16(at + 3), width: view.getUint16(at + 5) }
    at += length
  }
  return {}
}

function unreadable(): never {
  throw new ClientError(UNREADABLE_IMAGE)
}
