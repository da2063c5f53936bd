import { ClientError } from './clientError'
import { UNREADABLE_IMAGE } from './imageFile'
import { drawPicture, encodeCanvas } from './pictureDrawing'

export const PHOTO_TYPES = ['image/jpeg', 'image/png', 'image/webp']
const LARGEST_FILE = 25 * 1024 * 1024
const LARGEST_RESULT = 5 * 1024 * 1024
const MOST_PIXELS = 60_000_000
const LONGEST_EDITED_SIDE = 4096
const LONGEST_RESULT_SIDE = 1024

export interface DecodedPhoto {
  image: CanvasImageSource
  width: number
  height: number
  release: () => void
}
/** `url` is an object address that the caller revokes. */
interface PreparedPhoto {
  url: string
  width: number
  height: number
}

export const isPhotoFile = ({ type, name }: File) =>
  type ? PHOTO_TYPES.includes(type) : /\.(jpe?g|png|webp)$/i.test(name)

/** Throws an error with a message for the user if a chosen file can't become a profile photo. */
export function validatePhotoFile(file: unknown): asserts file is File {
  if (!(file instanceof File)) throw new ClientError('사진을 선택해 주세요.')
  if (!isPhotoFile(file))
    throw new ClientError('JPG, PNG, WebP 사진을 선택해 주세요. 다른 형식은 JPG로 변환한 뒤 올려 주세요.')
  if (!file.size) throw new ClientError('비어 있는 파일입니다. 다른 사진을 선택해 주세요.')
  if (file.size > LARGEST_FILE) throw new ClientError('원본 사진은 25MB 이하로 선택해 주세요.')
}

/** Decodes a photo the right way up, whatever orientation its camera wrote into the file. */
export async function decodePhoto(file: Blob): Promise<DecodedPhoto> {
  try {
    const bitmap = await createImageBitmap(file, { imageOrientation: 'from-image' })
    return { image: bitmap, width: bitmap.width, height: bitmap.height, release: () => bitmap.close() }
  } catch {
    return decodeByElement(file)
  }
}

async function decodeByElement(file: Blob): Promise<DecodedPhoto> {
  const url = URL.createObjectURL(file)
  const release = () => URL.revokeObjectURL(url)
  try {
    const image = new Image()
    image.src = url
    await image.decode()
    return { image, width: image.naturalWidth, height: image.naturalHeight, release }
  } catch {
    release()
    throw new ClientError(UNREADABLE_IMAGE)
  }
}

/** Returns the size of a photo whose longer side may not exceed a limit. It is never enlarged. */
export function fitPhotoDimensions(width: number, height: number, longestSide = LONGEST_RESULT_SIDE) {
  if (![width, height, longestSide].every((side) => Number.isFinite(side) && side > 0))
    throw new ClientError('사진 영역을 확인해 주세요.')
  const longest = Math.max(width, height, longestSide)
  // Multiply before dividing: otherwise a rounding error would turn some 1024 into 1023.
  const fit = (side: number) => Math.max(1, Math.floor((side * longestSide) / longest))
  return { width: fit(width), height: fit(height) }
}

/** Returns an upright copy for the cropper, made smaller if the photo is too large. */
export async function preparePhotoForEditing(file: File): Promise<PreparedPhoto> {
  validatePhotoFile(file)
  const photo = await decodePhoto(file)
  try {
    if (photo.width * photo.height > MOST_PIXELS)
      throw new ClientError('사진 해상도가 너무 큽니다. 크기를 줄인 뒤 다시 선택해 주세요.')
    const size = fitPhotoDimensions(photo.width, photo.height, LONGEST_EDITED_SIDE)
    const copy = await drawPicture({ ...size, type: 'image/png' }, (context) =>
      context.drawImage(photo.image, 0, 0, size.width, size.height),
    )
    return { url: URL.createObjectURL(copy), ...size }
  } finally {
    photo.release()
  }
}

/** Creates the file to upload from the cropped photo, named after the chosen one. */
export async function exportCroppedPhoto(canvas: HTMLCanvasElement, chosenName: string) {
  const photo = await encodeCanvas(canvas, 'image/jpeg', 0.82)
  if (photo.size > LARGEST_RESULT)
    throw new ClientError('사진 용량이 5MB를 초과합니다. 자르기 영역을 줄여 다시 시도해 주세요.')
  const name = (chosenName || 'photo').replace(/\.[^.]*$/, '') || 'photo'
  return new File([photo], `${name}.jpg`, { type: 'image/jpeg', lastModified: Date.now() })
}

const EXTENSIONS: Record<string, string> = { 'image/jpeg': 'jpg', 'image/png': 'png', 'image/webp': 'webp' }
/** Creates a file from a redrawn picture, named after the chosen file. `usual` is used if that has no name. */
export function drawnFile(blob: Blob, { name, lastModified }: File, usual: string) {
  const base = name.replace(/\.[^.]*$/, '').slice(0, 100) || usual
  return new File([blob], `${base}.${EXTENSIONS[blob.type]}`, { type: blob.type, lastModified })
}

export function formatFileSize(bytes: number) {
  if (bytes < 1024 ** 2) return `${Math.max(1, Math.round(bytes / 1024))}KB`
  return bytes < 1024 ** 3 ? `${(bytes / 1024 ** 2).toFixed(1)}MB` : `${(bytes / 1024 ** 3).toFixed(1)}GB`
}
