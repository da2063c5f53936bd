import { listOf, withLists } from '@/utils/listOf'
import type { CardNumber } from './cardNumber'
import { request } from './request'
import type { Tag } from './tags'

export const CONSULTATION_STATUSES = { reserved: '상담 예정', done: '상담 완료', cancelled: '취소' } as const
export type ConsultationStatus = keyof typeof CONSULTATION_STATUSES
/** Options of select fields. */
export const CONSULTATION_STATUS_ITEMS = Object.entries(CONSULTATION_STATUSES).map(([value, label]) => ({
  value: value as ConsultationStatus,
  label,
}))

export interface ConsultedMember {
  id: number
  name?: string
  member_id?: CardNumber
  photo_url?: string
  photo?: string
  tel?: string
}
interface ConsultedProspect {
  id: number
  name?: string
  tel?: string
}
export interface Consultation {
  id: number
  /** The member's record, or only its key. */
  member?: ConsultedMember | number | string | null
  prospect?: ConsultedProspect | number | string | null
  /** Inquiry on the centre's homepage that led to the consultation. */
  homepage_inquiry?: { name?: string; phone?: string; preferred_time?: string } | null
  status: ConsultationStatus
  status_display?: string
  scheduled_at: string | null
  /** Text of the consultation, as HTML. Older records have it in one of the following fields. */
  content?: string
  description?: string
  body?: string
  memo?: string
  tags_detail?: Tag[]
  /** Key of the member, in rows of the list. */
  member_id?: number | string | null
  member_name?: string
  member_photo?: string
  member_tel?: string
  tel?: string
  source?: string
}
interface ConsultationValues {
  member: number | string | null
  prospect: number | string | null
  status: ConsultationStatus
  /** "YYYY-MM-DD HH:mm", local time */
  scheduled_at: string | null
  content: string
  tag_ids: number[]
}
type ConsultationBulkRequest = { ids: number[] } & (
  | { action: 'status'; status: ConsultationStatus }
  | { action: 'tags'; add_tag_ids: Tag['id'][]; remove_tag_ids: Tag['id'][] }
  | { action: 'delete' }
)
/** People for whom a consultation can be created. */
interface ConsultationTargets {
  members: { type: 'member'; id: number; name: string; member_id?: CardNumber }[]
  prospects: { type: 'prospect'; id: number; name: string }[]
}
export interface ConsultationStatistics {
  total: number
  today: number
  this_month: number
  previous_month: number
  reserved: number
  done: number
  cancelled: number
  unique_members: number
  upcoming: number
  overdue: number
  completion_rate: number
  content_recorded: number
  content_recorded_rate: number
  result_recorded: number
  result_recorded_rate: number
  monthly: { month: string; total: number; done: number }[]
  tag_distribution: { label: string; color: string; count: number }[]
  as_of?: string
  month_start?: string
  month_end?: string
  trend_start?: string
  trend_end?: string
}

type Id = number | string
const path = (id: Id) => `/consultation/${encodeURIComponent(id)}/`

/** Returns the text of a consultation, whichever field contains it. */
export const consultationContent = ({ content, description, body, memo }: Partial<Consultation>): string =>
  content ?? description ?? body ?? memo ?? ''

export const readConsultation = (center: string, id: Id, signal?: AbortSignal) =>
  request.get<Consultation>(center, path(id), { signal })
export const listMemberConsultations = async (center: string, memberId: Id, signal?: AbortSignal) => {
  const address = `/consultation/by-member/${encodeURIComponent(memberId)}/`
  return listOf<Consultation>(await request.get(center, address, { signal }))
}
/** Path for `usePagedList`. */
export const CONSULTATION_LIST = '/consultation/'

/** Returns the ids of all current consultations. */
export async function listConsultationKeys(center: string) {
  const params = { paged: 1, page: 1, page_size: -1 }
  const { results } = await request.getLong<{ results: { id: number }[] }>(center, CONSULTATION_LIST, {
    params,
  })
  return results.map(({ id }) => id)
}
/** Like `changeConsultation`, returns the consultation's id. */
export const createConsultation = async (center: string, values: ConsultationValues) =>
  (await request.post<{ id?: number }>(center, CONSULTATION_LIST, values)).id
export const changeConsultation = async (center: string, id: Id, values: ConsultationValues) =>
  (await request.put<{ id?: number }>(center, path(id), values)).id
export const deleteConsultation = (center: string, id: Id) => request.delete(center, path(id))
/** Returns how many consultations were changed or deleted. */
export const changeConsultations = async (center: string, change: ConsultationBulkRequest) =>
  (await request.post<{ count: number }>(center, '/consultation/bulk/', change)).count
export const listConsultationTargets = (center: string, search: string, signal?: AbortSignal) =>
  request.get<Partial<ConsultationTargets>>(center, '/consultation/targets/', {
    params: search ? { q: search } : {},
    signal,
  })
export const readConsultationStatistics = async (center?: string) =>
  withLists(
    await request.get<Partial<ConsultationStatistics>>(center, '/consultation/stats/'),
    'monthly',
    'tag_distribution',
  )
