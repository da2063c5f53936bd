import { request } from './request'
import { listOf } from '@/utils/listOf'
import { ALL_ROWS } from '@/utils/tableColumn'

export interface LostItemValues {
  name: string
  status: 'kept' | 'returned'
}
export interface LostItem extends LostItemValues {
  id: number
}

export const LOST_ITEM_STATUSES = [
  { value: 'kept', label: '보관 중' },
  { value: 'returned', label: '돌려줌' },
]

/** Exported for `usePagedList`, which loads the list by its path. */
export const LOST_ITEM_LIST = '/lost-item/'
const pathOf = (id: number) => `${LOST_ITEM_LIST}${id}/`

export const listLostItems = async (center: string) =>
  listOf<LostItem>(await request.get(center, LOST_ITEM_LIST, { params: { page_size: ALL_ROWS } }))

export const readLostItem = (center: string, id: number) => request.get<LostItem>(center, pathOf(id))

export const createLostItem = (center: string, values: LostItemValues) =>
  request.post<LostItem>(center, LOST_ITEM_LIST, values)

export const changeLostItem = (center: string, id: number, values: LostItemValues) =>
  request.patch<LostItem>(center, pathOf(id), values)

export const deleteLostItem = (center: string, id: number) => request.delete(center, pathOf(id))
