import { apiClient } from '@/core/apiClient'
import { inCenter } from './center'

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
export interface MemoValues {
  content: string
  expected_revision?: number
  file_upload_id?: string
  remove_file?: true
}

const SAVE_TIMEOUT = 60_000
const path = ({ type, id }: MemoTarget, memoId?: Memo['id']) =>
  `/${type}/memo/${memoId === undefined ? '' : `${encodeURIComponent(memoId)}/`}?${type}_id=${encodeURIComponent(id)}`

export async function listMemos(target: MemoTarget, signal?: AbortSignal): Promise<Memo[]> {
  const { data } = await apiClient.get<unknown>(path(target), inCenter(target.center, signal))
  return Array.isArray(data) ? data : []
}
export const memoAttachmentOptions = async ({ center, type }: MemoTarget, signal?: AbortSignal) =>
  (await apiClient.get<MemoAttachmentOptions>(`/${type}/memo/attachment-options/`, inCenter(center, signal)))
    .data

/** Without `memoId` a new memo. */
export const saveMemo = (
  target: MemoTarget,
  memoId: Memo['id'] | undefined,
  values: MemoValues,
  signal: AbortSignal,
) =>
  apiClient.request({
    method: memoId === undefined ? 'POST' : 'PUT',
    url: path(target, memoId),
    data: values,
    timeout: SAVE_TIMEOUT,
    ...inCenter(target.center, signal),
  })
export const deleteMemo = (target: MemoTarget, memoId: Memo['id']) =>
  apiClient.delete(path(target, memoId), inCenter(target.center))
