/*
 * Checks a chosen file and redraws it as a picture for upload. The cheap checks of size and type
 * come first, then the header is read, and only a picture of acceptable resolution is decoded and
 * drawn. An exam picture keeps its original file if redrawing neither reduced it nor made it
 * lighter. Finished results are cached by file and kind, and the abort signal is checked between
 * the asynchronous steps.
 */
import { readChosenFile } from '@/utils/chosenFile'
import { ClientError } from '@/utils/clientError'
import { isTooLargeToDecode, readRasterImageHeader } from '@/utils/imageFile'
import { drawPicture } from '@/utils/pictureDrawing'
import { decodePhoto, drawnFile, fitPhotoDimensions, isPhotoFile } from '@/utils/profilePhoto'

const LARGEST_FILE = 5 * 1024 * 1024
/**
 * Longest side in pixels after preparation. The keys are also the permitted kinds, so a new kind
 * needs its own entry here and in `prepared`.
 */
const LONGEST_PREPARED = { reference: 480, exam: 2_000 }

/** `reference`: a candidate's photo in a rank exam. `exam`: a picture in a question. */
export type ExtensionImageKind = keyof typeof LONGEST_PREPARED
export interface PreparedImage {
  file: File
  width: number
  height: number
  originalBytes: number
}

/**
 * One cache for each kind, because the same file gives different results as a portrait and as an
 * exam picture. The weak keys let a result go once its file is no longer used.
 */
const prepared = {
  reference: new WeakMap<File, PreparedImage>(),
  exam: new WeakMap<File, PreparedImage>(),
}

/** Throws an error with the message to show if the file can't be uploaded as a picture. */
export function validateExtensionImageFile(file: unknown): asserts file is File {
  if (!(file instanceof File) || !file.size) throw new ClientError('비어 있지 않은 이미지를 선택해 주세요.')
  if (file.size > LARGEST_FILE) throw new ClientError('5MB 이하의 이미지를 선택해 주세요.')
  if (!isPhotoFile(file)) throw new ClientError('JPG·PNG·WEBP 이미지를 선택해 주세요.')
}

export function throwIfImageAborted(signal?: AbortSignal) {
  if (signal?.aborted) throw new DOMException('이미지 처리를 중지했습니다.', 'AbortError')
}

/** Converts a picture for upload: not animated, upright, of a supported type and limited size. */
export async function prepareExtensionImage(
  file: unknown,
  kind: ExtensionImageKind,
  signal?: AbortSignal,
): Promise<PreparedImage> {
  // The type alone doesn't hold at run time, and `hasOwn` also turns down inherited names such as
  // `toString`.
  if (!Object.hasOwn(LONGEST_PREPARED, kind)) throw new ClientError('이미지 용도를 확인해 주세요.')
  throwIfImageAborted(signal)
  validateExtensionImageFile(file)
  const known = prepared[kind].get(file)
  if (known) return known

  const header = readRasterImageHeader(new Uint8Array(await readChosenFile(file)))
  throwIfImageAborted(signal)
  // Browsers leave `type` empty if they can't tell it, so only a stated type that contradicts the
  // header is refused.
  if (file.type && file.type !== header.type) throw new ClientError('이미지 형식을 확인해 주세요.')
  // Checked from the header alone, before decoding takes up memory for all the pixels.
  if (isTooLargeToDecode(header))
    throw new ClientError('해상도가 너무 큽니다. 6,000만 화소 이하, 한 변 16,000px 이하로 줄여 주세요.')

  // An exam picture that isn't a JPEG becomes a PNG, which keeps its transparent areas. Portraits
  // are turned into JPEGs whatever they were.
  const type = kind === 'reference' || header.type === 'image/jpeg' ? 'image/jpeg' : 'image/png'
  const redrawn = await redraw(file, LONGEST_PREPARED[kind], type, signal)
  throwIfImageAborted(signal)
  const { blob, isShrunk, ...size } = redrawn
  // On equal size the original wins. The picture has to be drawn even if it stays as it is,
  // because only then is the size to compare with known.
  const staysAsItIs = kind === 'exam' && !isShrunk && file.size <= blob.size
  // A canvas falls back to PNG if it can't encode the requested type, so the type of the result is
  // checked as well as its size. A file that stays as it is has passed the size limit already.
  if (!staysAsItIs && (blob.type !== type || blob.size > LARGEST_FILE))
    throw new ClientError('이미지 용량이 큽니다. 필요한 부분만 잘라서 다시 선택해 주세요.')
  const image = {
    file: staysAsItIs ? file : drawnFile(blob, file, 'image'),
    ...size,
    originalBytes: file.size,
  }
  // Stored only after every check, so a failed or aborted attempt starts afresh next time.
  prepared[kind].set(file, image)
  return image
}

async function redraw(file: File, longestSide: number, type: string, signal?: AbortSignal) {
  const photo = await decodePhoto(file)
  // Everything after decoding runs inside `try`, so the decoded picture is released on an abort or
  // a failed drawing too.
  try {
    throwIfImageAborted(signal)
    const size = fitPhotoDimensions(photo.width, photo.height, longestSide)
    const blob = await drawPicture(
      {
        ...size,
        type,
        quality: 0.92,
        unsupported: '이미지를 준비할 수 없습니다. 최신 브라우저에서 다시 시도해 주세요.',
        failure: '이미지를 변환하지 못했습니다. 다시 시도해 주세요.',
      },
      (context) => context.drawImage(photo.image, 0, 0, size.width, size.height),
    )
    // Compares the dimensions before fitting: 3000 by 1000 with a limit of 2,000 counts as shrunk,
    // 2000 by 1000 doesn't.
    return { blob, isShrunk: Math.max(photo.width, photo.height) > longestSide, ...size }
  } finally {
    photo.release()
  }
}
