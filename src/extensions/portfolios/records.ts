import type { ListedMember } from '../shared/listedMember'

/** A file or link of a work. A work has up to ten. */
export interface PortfolioAsset {
  id: string
  name: string
  kind: 'link' | 'file'
  size?: number
  url?: string
  mime_type?: string
  from_assignment?: boolean
}
export interface PortfolioWork {
  id: string
  member: ListedMember
  lesson_ids: number[]
  title: string
  date: string
  description: string
  /** Visible to the member's linked accounts. */
  published: boolean
  revision: number
  assets: PortfolioAsset[]
}
export type PortfolioRow = Pick<PortfolioWork, 'id' | 'title' | 'member' | 'date' | 'published'> & {
  asset_count: number
}
export interface PortfolioOptions {
  can_manage: boolean
  today: string
  /** Google Drive is connected: all kinds of files can be uploaded, and submitted assignments copied. */
  drive_ready: boolean
  image_upload_enabled: boolean
  /** Allowed file extensions, such as ".jpg". */
  extensions: string[]
  max_bytes: number
}
/** A file that the member has submitted for an assignment. */
export interface PortfolioAssignmentSource {
  id: string | number
  title: string
  name: string
  date: string
}

const MEGABYTE = 1024 * 1024
export const formatAssetSize = (bytes = 0) =>
  bytes >= MEGABYTE ? `${(bytes / MEGABYTE).toFixed(1)} MB` : `${Math.max(1, Math.ceil(bytes / 1024))} KB`

export const MOST_ASSETS = 10
const MOST_PHOTO_BYTES = 10 * MEGABYTE
export const PHOTO_ENDINGS = ['.jpg', '.jpeg', '.png', '.webp']

/** Returns the reason why a file can't be used; empty if it can. */
export function validatePortfolioFile(
  { name, size }: Pick<File, 'name' | 'size'>,
  { max_bytes, extensions }: Pick<PortfolioOptions, 'max_bytes' | 'extensions'>,
) {
  if (!size || size > max_bytes) return '파일은 비어 있지 않은 50MB 이하로 선택해 주세요.'
  const ending = `.${name.split('.').at(-1)!.toLowerCase()}`
  return extensions.includes(ending) ? '' : '지원하지 않는 파일 형식입니다.'
}
/** Returns an error for photos over the limit. They are uploaded separately, with a smaller limit than other files. */
export const photoProblem = ({ name, size }: Pick<File, 'name' | 'size'>) =>
  size > MOST_PHOTO_BYTES && PHOTO_ENDINGS.some((ending) => name.toLowerCase().endsWith(ending))
    ? '사진은 10MB 이하로 선택해 주세요.'
    : ''

const SHOWN_HERE = {
  image: ['image/jpeg', 'image/png', 'image/webp', 'image/gif'],
  video: ['video/mp4', 'video/webm'],
  audio: ['audio/mpeg', 'audio/mp4', 'audio/wav', 'audio/x-wav'],
}
/** Returns how the page displays a file; undefined for files that can only be saved. */
export const previewKind = ({ mime_type = '' }: Pick<PortfolioAsset, 'mime_type'>) =>
  (Object.keys(SHOWN_HERE) as (keyof typeof SHOWN_HERE)[]).find((kind) =>
    SHOWN_HERE[kind].includes(mime_type),
  )
