import { listOf } from '@/utils/listOf'
import { request } from './request'

/** Statuses of a prospect, in the order in which screens offer them. */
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
type ProspectBulkRequest =
  | { ids: number[]; action: 'status'; status: ProspectStatus }
  | { ids: number[]; action: 'delete' }

const path = (id: number | string) => `/member/prospect/${encodeURIComponent(id)}/`

/** Warning shown before a prospect is deleted. */
export const PROSPECT_DELETION_WARNING = '상담 기록도 함께 삭제됩니다.'

export const listProspects = async (center: string, signal?: AbortSignal) =>
  listOf<Prospect>(await request.get(center, '/member/prospect/', { signal }))
export const getProspect = (center: string, id: number | string, signal?: AbortSignal) =>
  request.get<Prospect>(center, path(id), { signal })
export const createProspect = (center: string, values: ProspectValues) =>
  request.post(center, '/member/prospect/', values)
/** Replaces every field that is sent. */
export const updateProspect = (center: string, id: number, values: ProspectValues) =>
  request.put(center, path(id), values)
export const deleteProspect = (center: string, id: number) => request.delete(center, path(id))
/** Returns how many prospects were changed or deleted. */
export const changeProspects = async (center: string, change: ProspectBulkRequest) =>
  (await request.post<{ count: number }>(center, '/member/prospect/bulk/', change)).count
