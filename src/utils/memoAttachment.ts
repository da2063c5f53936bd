/**
 * Decides whether a file may be attached to a memo; the first rule that fails supplies the
 * message.
 */
const MEGABYTE = 1_048_576
const PHOTO_BYTES = 10 * MEGABYTE
const PHOTOS = ['.jpg', '.jpeg', '.png', '.webp']

interface AttachmentRules {
  enabled: boolean
  allowed_extensions: string[]
  max_bytes: number
  image_upload_enabled?: boolean
}

/** Returns the reason why a file can't be attached to a memo, or '' if it can. */
export function refuseMemoAttachment({ name, size }: Pick<File, 'name' | 'size'>, rules: AttachmentRules) {
  // A name without a dot is taken whole: 'pdf' gives '.pdf'. Only the name is lowercased, so
  // `allowed_extensions` must hold lowercase entries with their dot.
  const extension = `.${name.split('.').at(-1)!.toLowerCase()}`
  const isPhoto = PHOTOS.includes(extension)
  if (!rules.enabled) return '파일 첨부 설정을 확인해 주세요.'
  if (!rules.allowed_extensions.includes(extension)) return '지원하지 않는 파일 형식입니다.'
  if (!size) return '빈 파일은 첨부할 수 없습니다.'
  if (rules.image_upload_enabled && isPhoto && size > PHOTO_BYTES)
    return '사진은 최대 10MB까지 첨부할 수 있습니다.'
  // A file of exactly the limit passes. 52,428,800 bytes are shown as 50MB.
  return size > rules.max_bytes ? `파일은 최대 ${rules.max_bytes / MEGABYTE}MB까지 첨부할 수 있습니다.` : ''
}
