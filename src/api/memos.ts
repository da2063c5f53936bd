import { listOf } from '@/utils/listOf'
import { request } from './request'

export type MemoTargetType = 'member' | 'staff'
/** The record that the memos are about. */
export interface MemoTarget {
  center: string
  type: MemoTargetType
  id: string | number
}
export interface Memo {
  id: number
  content: string
  author_name?: string
  created_at?: string
  revision?: number
  file_id?: string
  file_name?: string
  file_url?: string
}
export interface MemoAttachmentOptions {
  enabled: boolean
  /** Why nothing can be attached. */
  reason: string
  /** In lower case, with the dot. */
  allowed_extensions: string[]
  max_bytes: number
  /** Photos may be attached without a linked Drive. */
  image_upload_enabled?: boolean
  is_drive_linked?: boolean
}
interface MemoValues {
  content: string
  expected_revision?: number
  file_upload_id?: string
  remove_file?: true
}

const SAVE_TIMEOUT = 60_000
const path = ({ type, id }: MemoTarget, memoId?: Memo['id']) =>
  `/${type}/memo/${memoId === undefined ? '' : `${encodeURIComponent(memoId)}/`}?${type}_id=${encodeURIComponent(id)}`

export const listMemos = async (target: MemoTarget, signal?: AbortSignal) =>
  listOf<Memo>(await request.get(target.center, path(target), { signal }))
export const readMemoAttachmentOptions = ({ center, type }: MemoTarget, signal?: AbortSignal) =>
  request.get<MemoAttachmentOptions>(center, `/${type}/memo/attachment-options/`, { signal })

export const createMemo = (target: MemoTarget, values: MemoValues, signal: AbortSignal) =>
  request.post(target.center, path(target), values, { signal, timeout: SAVE_TIMEOUT })
export const changeMemo = (target: MemoTarget, id: Memo['id'], values: MemoValues, signal: AbortSignal) =>
  request.put<Memo>(target.center, path(target, id), values, { signal, timeout: SAVE_TIMEOUT })
export const deleteMemo = (target: MemoTarget, id: Memo['id']) =>
  request.delete(target.center, path(target, id))
