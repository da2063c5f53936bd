import { readChosenFile } from '@/utils/chosenFile'
import { ClientError } from '@/utils/clientError'
import { isTooLargeToDecode, readRasterImageHeader } from '@/utils/imageFile'
import { drawPicture } from '@/utils/pictureDrawing'
import {
  decodePhoto,
  drawnFile,
  fitPhotoDimensions,
  isPhotoFile,
  PHOTO_TYPES,
  type DecodedPhoto,
} from '@/utils/profilePhoto'
import type { PreparedImage } from '../shared/extensionImage'
import { hasHiddenData } from './hiddenData'

const LARGEST_FILE = 10 * 1024 * 1024
const LARGEST_RESULT = 2 * 1024 * 1024
const LONGEST_RESULT_SIDE = 1920
const SHORTEST_LIMIT = 640
const QUALITY = 0.86

export function throwIfStopped(signal?: AbortSignal) {
  if (signal?.aborted) throw new DOMException('사진 처리를 중지했습니다.', 'AbortError')
}

/** Throws an error for users if the file can't be used as a photo. */
export function validateHomepagePhoto(file: unknown): asserts file is File {
  if (!(file instanceof File) || !file.size) throw new ClientError('비어 있지 않은 사진을 선택해 주세요.')
  if (file.size > LARGEST_FILE) throw new ClientError('10MB 이하의 사진을 선택해 주세요.')
  if (!isPhotoFile(file)) throw new ClientError('JPG, PNG, WebP 사진을 선택해 주세요.')
}

/** Returns the photo ready for upload: upright, not animated, limited in size and without hidden data. */
export async function prepareHomepagePhoto(
  file: unknown,
  { signal }: { signal?: AbortSignal } = {},
): Promise<PreparedImage> {
  throwIfStopped(signal)
  validateHomepagePhoto(file)
  const bytes = new Uint8Array(await readChosenFile(file))
  const header = readRasterImageHeader(bytes)
  throwIfStopped(signal)
  if (file.type && file.type !== header.type)
    throw new ClientError('사진 형식을 확인해 주세요. 올바른 JPG, PNG, WebP 파일을 선택해 주세요.')
  if (isTooLargeToDecode(header))
    throw new ClientError('사진 해상도가 너무 큽니다. 6,000만 화소 이하, 한 변 16,000px 이하로 줄여 주세요.')

  const photo = await decodePhoto(file)
  try {
    throwIfStopped(signal)
    const { blob, ...size } = await shrink(photo, header.type, signal)
    const staysAsItIs =
      Math.max(photo.width, photo.height) <= LONGEST_RESULT_SIDE &&
      file.size <= Math.min(blob.size, LARGEST_RESULT) &&
      !hasHiddenData(bytes, header.type)
    const { width, height } = staysAsItIs ? photo : size
    return {
      file: staysAsItIs ? file : drawnFile(blob, file, 'photo'),
      width,
      height,
      originalBytes: file.size,
    }
  } finally {
    photo.release()
  }
}

/** Scales the photo down until its file is small enough. */
async function shrink(photo: DecodedPhoto, type: string, signal?: AbortSignal) {
  for (let limit = LONGEST_RESULT_SIDE; ; limit = Math.max(SHORTEST_LIMIT, Math.floor(limit * 0.75))) {
    const size = fitPhotoDimensions(photo.width, photo.height, limit)
    let blob = await draw(photo, size, 'image/webp')
    throwIfStopped(signal)
    // Browsers that can't write WebP return a PNG, which is too large for a photo. Use JPEG instead.
    if (blob.type !== 'image/webp' && type === 'image/jpeg') {
      blob = await draw(photo, size, 'image/jpeg')
      throwIfStopped(signal)
    }
    if (!PHOTO_TYPES.includes(blob.type)) throw new ClientError('사진 형식을 변환하지 못했습니다.')
    if (blob.size <= LARGEST_RESULT) return { blob, ...size }
    if (limit <= SHORTEST_LIMIT)
      throw new ClientError('사진 용량을 줄이지 못했습니다. 다른 사진을 선택해 주세요.')
  }
}

const draw = ({ image }: DecodedPhoto, size: { width: number; height: number }, type: string) =>
  drawPicture(
    {
      ...size,
      type,
      quality: QUALITY,
      unsupported: '이 브라우저에서는 사진을 준비할 수 없습니다. 최신 브라우저에서 다시 시도해 주세요.',
      failure: '사진을 변환하지 못했습니다. 다시 시도해 주세요.',
    },
    (context) => context.drawImage(image, 0, 0, size.width, size.height),
  )
