import { request } from './request'
import { listOf } from '@/utils/listOf'
import { ALL_ROWS } from '@/utils/tableColumn'

export interface LostItem {
  id: number
  name: string
  status: 'kept' | 'returned'
}

/** For `usePagedList`, too. */
export const LOST_ITEM_LIST = '/lost-item/'

export const listLostItems = async (center: string) =>
  listOf<LostItem>(await request.get(center, LOST_ITEM_LIST, { params: { page_size: ALL_ROWS } }))

export const createLostItem = (center: string, values: { name: string }) =>
  request.post<LostItem>(center, LOST_ITEM_LIST, values)

export const deleteLostItem = (center: string, id: number) =>
  request.delete(center, `${LOST_ITEM_LIST}${id}/`)
