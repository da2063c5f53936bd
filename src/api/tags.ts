import { apiClient } from '@/core/apiClient'
import { inCenter } from './center'

/** Every area keeps tags of its own. */
export type TagArea = 'member' | 'staff' | 'lesson' | 'consultation'
export interface Tag {
  id: number | string
  name: string
  /** #RRGGBB */
  color?: string
}
export type TagValues = Pick<Required<Tag>, 'name' | 'color'>

const path = (area: TagArea) => `/common/tag/${area}/`
const tagPath = (area: TagArea, id: Tag['id']) => `${path(area)}${encodeURIComponent(id)}/`

export async function listTags(area: TagArea, center?: string, signal?: AbortSignal): Promise<Tag[]> {
  const { data } = await apiClient.get<unknown>(path(area), inCenter(center, signal))
  return Array.isArray(data) ? data : []
}
export const createTag = (area: TagArea, values: TagValues) => apiClient.post(path(area), values)
export const updateTag = (area: TagArea, id: Tag['id'], values: TagValues) =>
  apiClient.put(tagPath(area, id), values)
export const deleteTag = (area: TagArea, id: Tag['id']) => apiClient.delete(tagPath(area, id))
