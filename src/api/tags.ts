/*
 * Reads and edits the tags of one area in a centre, with the area as part of every request path.
 */
import { listOf } from '@/utils/listOf'
import { request } from './request'

/** Areas with tags. Each has its own. */
export type TagArea = 'member' | 'staff' | 'lesson' | 'consultation'
export interface Tag {
  id: number | string
  name: string
  /** #RRGGBB */
  color?: string
}
/**
 * A write must carry a colour, although a tag that was read may lack one.
 */
export type TagValues = Pick<Required<Tag>, 'name' | 'color'>

const path = (area: TagArea) => `/common/tag/${area}/`
/**
 * Encoding keeps an id with a slash or other special character within one path segment.
 */
const tagPath = (area: TagArea, id: Tag['id']) => `${path(area)}${encodeURIComponent(id)}/`

export const listTags = async (center: string, area: TagArea, signal?: AbortSignal) =>
  listOf<Tag>(await request.get(center, path(area), { signal }))
export const createTag = (center: string, area: TagArea, values: TagValues) =>
  request.post(center, path(area), values)
export const changeTag = (center: string, area: TagArea, id: Tag['id'], values: TagValues) =>
  request.put(center, tagPath(area, id), values)
export const deleteTag = (center: string, area: TagArea, id: Tag['id']) =>
  request.delete(center, tagPath(area, id))
