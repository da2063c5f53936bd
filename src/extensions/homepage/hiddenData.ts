type ReadText = (at: number, length: number) => string

/** What a picture needs to be drawn; everything else may tell where, when and with what it was taken. */
const PNG_CHUNKS = 'IHDR PLTE IDAT IEND tRNS gAMA cHRM sRGB iCCP cICP sBIT bKGD pHYs'.split(' ')
const WEBP_CHUNKS = ['VP8 ', 'VP8L', 'VP8X', 'ALPH', 'ICCP']

/** Whether a still JPEG, PNG or WebP carries more than the picture: Exif, XMP, comments, or anything appended behind it. */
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
    // Markers may be preceded by any number of fill bytes.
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

/** Tables, frames and scans; of the application segments only the size, the colours and the colour profile. */
function isPictureSegment(marker: number, start: string) {
  if (marker === 0xe0) return /^JF(IF|XX)\0/.test(start)
  if (marker === 0xe2) return start.startsWith('ICC_PROFILE')
  if (marker === 0xee) return start.startsWith('Adobe')
  return marker >= 0xc0 && marker <= 0xdf && marker !== 0xd9
}

/** Behind the compressed picture: at the next marker that is no part of it. */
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
