/*
 * Validates, loads, crops, rotates and encodes a photo. A crop is held as fractions of the image
 * after rotation, so the same values fit a small preview and the full photo; `planPhotoOutput`
 * turns them into pixels, and `renderEditedPhoto` draws from that plan. Loading checks the file,
 * then the size in its header, then the decoded size. Whoever receives a loaded photo must call
 * its `release`.
 */
import { ClientError } from '@/utils/clientError'
import { readRasterImageHeader, UNREADABLE_IMAGE } from '@/utils/imageFile'
import { drawPicture } from '@/utils/pictureDrawing'
import { decodePhoto, fitPhotoDimensions, type DecodedPhoto } from '@/utils/profilePhoto'
import { safeFileName } from '../fileName'

export type PhotoType = 'image/jpeg' | 'image/png' | 'image/webp'
/**
 * The keys also serve as the list of accepted types when a file is validated and when a result is
 * saved.
 */
const EXTENSIONS: Record<string, string> = { 'image/jpeg': 'jpg', 'image/png': 'png', 'image/webp': 'webp' }
const QUALITIES = [0.6, 0.82, 0.92]
const LARGEST_FILE = 20 * 1024 * 1024
const LONGEST_SIDE = 8000
const MOST_PIXELS = 24_000_000
const LONGEST_OUTPUT = 4096
const LONGEST_PREVIEW = 2048

export interface EditablePhoto extends DecodedPhoto {
  type: PhotoType
  name: string
  bytes: number
}
/** A part of the rotated image, in fractions of its width and height. */
export interface CropRect {
  x: number
  y: number
  width: number
  height: number
}
interface Size {
  width: number
  height: number
}

/**
 * Checks what is known without reading the content. A type, when present, decides alone, so
 * `a.jpg` typed `image/heic` is refused; the extension counts only when the type is empty.
 */
export function validateEditablePhoto(file: unknown): asserts file is File {
  if (!(file instanceof File)) throw new ClientError('사진을 선택해 주세요.')
  const isPhoto = file.type ? file.type in EXTENSIONS : /\.(jpe?g|png|webp)$/i.test(file.name)
  if (!isPhoto)
    throw new ClientError('JPG, PNG, WebP 사진을 선택해 주세요. HEIC 등 다른 형식은 먼저 변환해 주세요.')
  if (!file.size) throw new ClientError('비어 있는 파일입니다. 다른 사진을 선택해 주세요.')
  if (file.size > LARGEST_FILE) throw new ClientError('20MB 이하의 사진을 선택해 주세요.')
}

export function checkPhotoPixels({ width, height }: Size) {
  if (![width, height].every((side) => Number.isInteger(side) && side > 0))
    throw new ClientError(UNREADABLE_IMAGE)
  // The side limit alone would let 8000 × 8000 through, which is 64,000,000 pixels.
  if (Math.max(width, height) > LONGEST_SIDE || width * height > MOST_PIXELS)
    throw new ClientError('사진 크기를 2,400만 화소 이하, 한 변 8,000px 이하로 줄여 주세요.')
}

/** Loads a photo. Checks the size in its header before decoding it. */
export async function loadEditablePhoto(file: unknown): Promise<EditablePhoto> {
  validateEditablePhoto(file)
  const header = readRasterImageHeader(new Uint8Array(await file.arrayBuffer()))
  checkPhotoPixels(header)
  // An empty type skips this comparison. Either way the returned type comes from the header, not
  // from the file's label.
  if (file.type && file.type !== header.type) throw new ClientError(UNREADABLE_IMAGE)
  const photo = await decodePhoto(file)
  try {
    // Later steps use the decoded dimensions, so they must pass the limits too. On failure the
    // photo is released here because no caller receives it.
    checkPhotoPixels(photo)
  } catch (cause) {
    photo.release()
    throw cause
  }
  return { ...photo, type: header.type as PhotoType, name: file.name, bytes: file.size }
}

export function rotatedPhotoSize({ width, height }: Size, turns: number): Size {
  // `turn` uses this number as a table index, so 4, -1 and 1.5 must not get through.
  if (![0, 1, 2, 3].includes(turns)) throw new ClientError('회전 방향을 확인해 주세요.')
  return turns % 2 ? { width: height, height: width } : { width, height }
}

export const fullCropRect = (): CropRect => ({ x: 0, y: 0, width: 1, height: 1 })

/** Limits a rectangle to the image, which rounding may have exceeded. */
function inside({ x, y, width, height }: CropRect): CropRect {
  // The start is limited first because the room left for the width and height depends on it.
  const [left, top] = [x, y].map((start) => Math.min(1, Math.max(0, start))) as [number, number]
  return { x: left, y: top, width: Math.min(1 - left, width), height: Math.min(1 - top, height) }
}

/** Returns the same part of the image after another clockwise quarter turn. */
export const rotateCropRect = ({ x, y, width, height }: CropRect) =>
  inside({ x: 1 - y - height, y: x, width: height, height: width })

/** Returns the largest centred part with a ratio of width to height; 0 returns the whole image. */
export function centredCropRect(size: Size, ratio: number): CropRect {
  if (ratio === 0) return fullCropRect()
  if (!Number.isFinite(ratio) || ratio < 0) throw new ClientError('자르기 비율을 확인해 주세요.')
  // For 4000 × 3000 and ratio 1, the width is min(4000, 3000) / 4000 = 0.75 and the height is 0.75
  // × 4000 / 1 / 3000 = 1.
  const width = Math.min(size.width, size.height * ratio) / size.width
  const height = (width * size.width) / ratio / size.height
  return inside({ x: (1 - width) / 2, y: (1 - height) / 2, width, height })
}

/**
 * Returns the output dimensions together with the crop in whole pixels of the rotated image. Both
 * the size shown while editing and the saved size come from here, so they agree.
 */
export function planPhotoOutput(photo: Size, turns: number, crop: CropRect, longSide: string | number) {
  const turned = rotatedPhotoSize(photo, turns)
  // Text with anything but digits, such as '', '-3' or '12.5', becomes 0 and fails the next check.
  const bound = /^\d+$/.test(String(longSide)) ? Number(longSide) : 0
  if (bound < 1 || bound > LONGEST_OUTPUT)
    throw new ClientError('긴 쪽 길이를 1~4,096px 사이의 정수로 입력해 주세요.')
  if (!isInside(crop)) throw new ClientError('자르기 영역을 확인해 주세요.')

  // The start stops at the last pixel so that at least one remains: 0.9999 of 1000 rounds to 1000,
  // is lowered to 999 and leaves a width of 1.
  const x = Math.min(turned.width - 1, Math.round(crop.x * turned.width))
  const y = Math.min(turned.height - 1, Math.round(crop.y * turned.height))
  const pixels = {
    x,
    y,
    width: Math.max(1, Math.min(turned.width - x, Math.round(crop.width * turned.width))),
    height: Math.max(1, Math.min(turned.height - y, Math.round(crop.height * turned.height))),
  }
  return { ...fitPhotoDimensions(pixels.width, pixels.height, bound), crop: pixels }
}

function isInside(crop: CropRect) {
  const { x, y, width, height } = crop
  // Fractions that should add up to 1 can come out slightly above it. The pixel limits in
  // `planPhotoOutput` absorb this excess.
  const slack = 1.000001
  return (
    [x, y, width, height].every(Number.isFinite) &&
    x >= 0 &&
    y >= 0 &&
    width > 0 &&
    height > 0 &&
    x + width <= slack &&
    y + height <= slack
  )
}

export async function renderEditedPhoto(
  photo: Pick<EditablePhoto, 'image' | 'width' | 'height'>,
  turns: number,
  crop: CropRect,
  longSide: string | number,
  type: PhotoType = 'image/jpeg',
  quality: string | number = 0.82,
) {
  if (!(type in EXTENSIONS) || !QUALITIES.includes(Number(quality)))
    throw new ClientError('저장 형식과 화질을 확인해 주세요.')
  const plan = planPhotoOutput(photo, turns, crop, longSide)
  const { width, height } = plan
  const failure = '사진을 변환하지 못했습니다. 크기를 줄이거나 다시 시도해 주세요.'
  const blob = await drawPicture({ width, height, type, quality: Number(quality), failure }, (context) => {
    // Canvas transforms reach the drawn image in reverse order: it is turned, shifted so the crop
    // starts at the origin, then scaled. The shift is in unscaled pixels, so it must come after
    // the scale call.
    context.scale(width / plan.crop.width, height / plan.crop.height)
    context.translate(-plan.crop.x, -plan.crop.y)
    turn(context, photo, turns)
    context.drawImage(photo.image, 0, 0)
  })
  // Canvas encoding falls back to PNG when a browser can't write the requested type, so the blob's
  // own type has to be compared.
  if (blob.type !== type)
    throw new ClientError('이 브라우저에서는 선택한 형식으로 저장할 수 없습니다. JPG나 PNG를 선택해 주세요.')
  return { blob, width, height }
}

function turn(context: CanvasRenderingContext2D, { width, height }: Size, turns: number) {
  // Rotating around the origin moves the image to negative coordinates, and each shift brings it
  // back. One turn sends (x, y) to (-y, x), so adding the height to x puts it between 0 and the
  // height.
  const [x, y] = [
    [0, 0],
    [height, 0],
    [width, height],
    [0, width],
  ][turns] as [number, number]
  context.translate(x, y)
  context.rotate((turns * Math.PI) / 2)
}

/** Returns an object URL of the whole rotated image for the crop area. The caller must revoke it. */
export async function editorPreviewUrl(photo: EditablePhoto, turns = 0) {
  const { blob } = await renderEditedPhoto(photo, turns, fullCropRect(), LONGEST_PREVIEW, 'image/png')
  return URL.createObjectURL(blob)
}

export function editedPhotoFileName(sourceName: string, type: string) {
  // Drops only the last extension, so `a.HEIC.png` keeps `a.HEIC`.
  const base = (sourceName || 'photo').replace(/\.[^.]*$/, '')
  return `${safeFileName(base, { limit: 100, fallback: 'photo' })}-편집.${EXTENSIONS[type] ?? 'jpg'}`
}
