import type { ListedMember } from '../shared/listedMember'

/** One of up to ten things that a work consists of. */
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
  /** The member's linked accounts see it. */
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
  /** Files of every kind, and those that were handed in as homework. */
  drive_ready: boolean
  image_upload_enabled: boolean
  /** ".jpg" and so on. */
  extensions: string[]
  max_bytes: number
}
/** A file that the member has handed in. */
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

/** Why a file can't be taken; empty for one that can. */
export function validatePortfolioFile(
  { name, size }: Pick<File, 'name' | 'size'>,
  { max_bytes, extensions }: Pick<PortfolioOptions, 'max_bytes' | 'extensions'>,
) {
  if (!size || size > max_bytes) return '파일은 비어 있지 않은 50MB 이하로 선택해 주세요.'
  const ending = `.${name.split('.').at(-1)!.toLowerCase()}`
  return extensions.includes(ending) ? '' : '지원하지 않는 파일 형식입니다.'
}
/** Photos take a way of their own, which is narrower. */
export const photoProblem = ({ name, size }: Pick<File, 'name' | 'size'>) =>
  size > MOST_PHOTO_BYTES && PHOTO_ENDINGS.some((ending) => name.toLowerCase().endsWith(ending))
    ? '사진은 10MB 이하로 선택해 주세요.'
    : ''

const SHOWN_HERE = {
  image: ['image/jpeg', 'image/png', 'image/webp', 'image/gif'],
  video: ['video/mp4', 'video/webm'],
  audio: ['audio/mpeg', 'audio/mp4', 'audio/wav', 'audio/x-wav'],
}
/** How the page itself shows a file; undefined for one that is saved instead. */
export const previewKind = ({ mime_type = '' }: Pick<PortfolioAsset, 'mime_type'>) =>
  (Object.keys(SHOWN_HERE) as (keyof typeof SHOWN_HERE)[]).find((kind) =>
    SHOWN_HERE[kind].includes(mime_type),
  )
