type ReadText = (at: number, length: number) => string

/** Parts of a file that are needed to draw the picture. Others may reveal where, when and with which camera it was taken. */
const PNG_CHUNKS = 'IHDR PLTE IDAT IEND tRNS gAMA cHRM sRGB iCCP cICP sBIT bKGD pHYs'.split(' ')
const WEBP_CHUNKS = ['VP8 ', 'VP8L', 'VP8X', 'ALPH', 'ICCP']

/**
 * Whether a file holds more than a still picture: Exif, XMP, comments, appended data or an animation. Also `true` for formats
 * other than JPEG, PNG and WebP.
 */
export function hasHiddenData(bytes: Uint8Array, type: string) {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  const text: ReadText = (at, length) => String.fromCharCode(...bytes.subarray(at, at + length))
  const isPlain = { 'image/png': isPlainPng, 'image/webp': isPlainWebp, 'image/jpeg': isPlainJpeg }[type]
  return !isPlain?.(view, text)
}

function isPlainPng(view: DataView, text: ReadText) {
  let at = 8
  while (at + 12 <= view.byteLength) {
    const name = text(at + 4, 4)
    if (!PNG_CHUNKS.includes(name)) return false
    at += 12 + view.getUint32(at)
    if (name === 'IEND') break
  }
  return at === view.byteLength
}

function isPlainWebp(view: DataView, text: ReadText) {
  let at = 12
  while (at + 8 <= view.byteLength) {
    if (!WEBP_CHUNKS.includes(text(at, 4))) return false
    const size = view.getUint32(at + 4, true)
    at += 8 + size + (size % 2)
  }
  return at === view.byteLength && view.getUint32(4, true) + 8 === at
}

function isPlainJpeg(view: DataView, text: ReadText) {
  let at = 2
  while (at + 4 <= view.byteLength) {
    if (view.getUint8(at) !== 0xff) return false
    const marker = view.getUint8(at + 1)
    // Any number of fill bytes may precede a marker.
    if (marker === 0xff) {
      at++
      continue
    }
    const end = at + 2 + view.getUint16(at + 2)
    if (!isPictureSegment(marker, text(at + 4, 12))) return false
    at = marker === 0xda ? endOfScan(view, end) : end
    if (at + 2 === view.byteLength) return view.getUint16(at) === 0xffd9
  }
  return false
}

/** Whether a JPEG segment is needed to draw the picture. Of the application segments, only JFIF, ICC profile and Adobe are. */
function isPictureSegment(marker: number, start: string) {
  if (marker === 0xe0) return /^JF(IF|XX)\0/.test(start)
  if (marker === 0xe2) return start.startsWith('ICC_PROFILE')
  if (marker === 0xee) return start.startsWith('Adobe')
  return marker >= 0xc0 && marker <= 0xdf && marker !== 0xd9
}

/** Returns the position of the next marker after the compressed picture data. */
function endOfScan(view: DataView, start: number) {
  let at = start
  while (at + 1 < view.byteLength) {
    const next = view.getUint8(at + 1)
    const isMarker = view.getUint8(at) === 0xff && next !== 0 && next !== 0xff && (next < 0xd0 || next > 0xd7)
    if (isMarker) break
    at++
  }
  return at
}
