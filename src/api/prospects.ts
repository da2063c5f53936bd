import { apiClient } from '@/core/apiClient'
import { listOf } from '@/utils/listOf'
import { inCenter } from './center'

/** In the order in which screens offer them. */
export const PROSPECT_STATUSES = ['신규', '진행중', '보류', '종료'] as const
export type ProspectStatus = (typeof PROSPECT_STATUSES)[number]

export interface ProspectValues {
  name: string
  gender: '남자' | '여자' | ''
  /** "YYYY-MM-DD" */
  birth: string | null
  tel: string
  email: string
  status: ProspectStatus
  /** How the person came to the centre. */
  path: string
  note: string
  memo: string
}
export interface Prospect extends ProspectValues {
  id: number
  school?: string
}
export type ProspectBulkRequest =
  | { ids: number[]; action: 'status'; status: ProspectStatus }
  | { ids: number[]; action: 'delete' }

const path = (id: number | string) => `/member/prospect/${encodeURIComponent(id)}/`

export const listProspects = async (center?: string, signal?: AbortSignal) =>
  listOf<Prospect>((await apiClient.get('/member/prospect/', inCenter(center, signal))).data)
export const getProspect = async (id: number | string, center?: string, signal?: AbortSignal) =>
  (await apiClient.get<Prospect>(path(id), inCenter(center, signal))).data
export const createProspect = (values: ProspectValues, center?: string) =>
  apiClient.post('/member/prospect/', values, inCenter(center))
export const updateProspect = (id: number, values: ProspectValues, center?: string) =>
  apiClient.put(path(id), values, inCenter(center))
export const deleteProspect = (id: number, center?: string) => apiClient.delete(path(id), inCenter(center))
/** Answers how many prospects were changed or deleted. */
export const changeProspects = async (request: ProspectBulkRequest, center: string) =>
  (await apiClient.post<{ count: number }>('/member/prospect/bulk/', request, inCenter(center))).data.count
