import { inflateSync } from 'fflate'
import { refuse } from './refusal'

const END_OF_DIRECTORY = 0x06054b50
const END_OF_LARGE_DIRECTORY = 0x07064b50
const DIRECTORY_ENTRY = 0x02014b50
const LARGE_SIZES = 1
const IN_LARGE_SIZES = 0xffffffff
const STORED = 0
const DEFLATED = 8

interface ZipEntry {
  isEncrypted: boolean
  method: number
  checksum: number
  packedSize: number
  size: number
  position: number
}

/**
 * Opens a zip file. Returns functions that read one of its parts and return the size that it claims to have. Names ignore case,
 * as in spreadsheet programs. The size is checked before a part is unpacked: a small file can't fill the memory.
 */
export function openZip(bytes: Uint8Array, largestContent: number) {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length)
  const short = (at: number) => view.getUint16(at, true)
  const word = (at: number) => view.getUint32(at, true)
  const long = (at: number) => Number(view.getBigUint64(at, true))
  const entries = readDirectory()
  let unpacked = 0
  return { readPart, sizeOf: (path: string) => entries.get(partName(path))?.size ?? 0 }

  function readPart(path: string): Uint8Array | undefined {
    const entry = entries.get(partName(path))
    if (!entry) return
    if (entry.isEncrypted) refuse('encrypted')
    unpacked += entry.size
    if (unpacked > largestContent) refuse('tooLarge')
    const start = entry.position + 30 + short(entry.position + 26) + short(entry.position + 28)
    const packed = bytes.subarray(start, start + entry.packedSize)
    const part = unpack(packed, entry)
    if (part.length !== entry.size || checksum(part) !== entry.checksum) refuse('damaged')
    return part
  }

  function readDirectory() {
    const found = new Map<string, ZipEntry>()
    let { count, at } = findDirectory()
    for (; count > 0; count--) {
      if (word(at) !== DIRECTORY_ENTRY) refuse('damaged')
      const nameEnd = at + 46 + short(at + 28)
      const extraEnd = nameEnd + short(at + 30)
      const name = partName(new TextDecoder().decode(bytes.subarray(at + 46, nameEnd)))
      const entry: ZipEntry = {
        isEncrypted: (short(at + 8) & 1) === 1,
        method: short(at + 10),
        checksum: word(at + 16),
        packedSize: word(at + 20),
        size: word(at + 24),
        position: word(at + 42),
      }
      readLargeSizes(entry, nameEnd, extraEnd)
      if (!found.has(name)) found.set(name, entry)
      at = extraEnd + short(at + 32)
    }
    return found
  }

  function findDirectory() {
    let end = bytes.length - 22
    while (end >= 0 && word(end) !== END_OF_DIRECTORY) end--
    if (end < 0) refuse('damaged')
    if (end < 20 || word(end - 20) !== END_OF_LARGE_DIRECTORY)
      return { count: short(end + 10), at: word(end + 16) }
    const large = long(end - 12)
    return { count: long(large + 32), at: long(large + 48) }
  }

  /** Values that don't fit into 32 bits are in an extra field, in this order. */
  function readLargeSizes(entry: ZipEntry, from: number, to: number) {
    for (let field = from; field < to; field += 4 + short(field + 2)) {
      if (short(field) !== LARGE_SIZES) continue
      let at = field + 4
      for (const name of ['size', 'packedSize', 'position'] as const) {
        if (entry[name] !== IN_LARGE_SIZES) continue
        entry[name] = long(at)
        at += 8
      }
    }
  }
}

const partName = (path: string) => path.replace(/\\/g, '/').replace(/^\/+/, '').toLowerCase()

function unpack(packed: Uint8Array, { method, size }: ZipEntry) {
  if (method === STORED) return packed
  if (method !== DEFLATED) refuse('damaged')
  return inflateSync(packed, { out: new Uint8Array(size) })
}

const CHECKSUMS = Uint32Array.from({ length: 256 }, (_, value) => {
  for (let bit = 0; bit < 8; bit++) value = value & 1 ? (value >>> 1) ^ 0xedb88320 : value >>> 1
  return value
})
function checksum(bytes: Uint8Array) {
  let sum = -1
  for (let i = 0; i < bytes.length; i++) sum = CHECKSUMS[(sum ^ bytes[i]!) & 255]! ^ (sum >>> 8)
  return ~sum >>> 0
}
