import { listOf } from '@/utils/listOf'
import { request } from './request'

/** Notices that the service's operators post to centres. The requests need no centre. */
const NOTICES = '/notices/manage/'
const path = (id: string | number) => `${NOTICES}${encodeURIComponent(id)}/`

export interface NoticeAttachment {
  id?: number | string
  file_url?: string
  file_name?: string
}
/** Progress of the push notifications, in numbers of people. */
interface NoticeDelivery {
  preparing?: boolean
  status?: string
  pending?: number
  sent?: number
  skipped?: number
  failed?: number
  unknown?: number
}
export interface PlatformNotice {
  id: number
  title: string
  /** HTML from the editor, or plain text. */
  content: string
  center_scope?: 'all' | 'selected'
  center_codes?: string[]
  target_roles?: string[]
  /** Older notices have this instead of `target_roles`: "operator" or "user". */
  audience?: string
  send_push?: boolean
  attachments?: NoticeAttachment[]
  status?: 'published' | 'ended'
  published_at?: string | null
  ended_at?: string | null
  read_count?: number
  delivery?: NoticeDelivery | null
}
export interface NoticeCenter {
  center_code: string
  center_name: string
}
export interface NoticeText {
  title: string
  content: string
}
export interface NoticeDraft extends NoticeText {
  /** Identifies the notice, so that it isn't sent twice. Stays the same for all previews and requests of one form. */
  request_key: string
  center_scope: 'all' | 'selected'
  center_codes: string[]
  target_roles: string[]
  send_push: boolean
}
/** How many accounts a notice reaches, and how many of them by a push. */
export interface NoticeReach {
  recipient_count?: number
  push_recipient_count?: number
}

export const listPlatformNotices = async (signal?: AbortSignal) =>
  listOf<PlatformNotice>(await request.get('', NOTICES, { signal }))

export const readPlatformNotice = (
  id: string | number,
  options?: { signal?: AbortSignal; skipProgress?: boolean },
) => request.get<PlatformNotice>('', path(id), options)

export const listNoticeCenters = async (search: string, signal?: AbortSignal) =>
  listOf<NoticeCenter>(await request.get('', `${NOTICES}centers/`, { params: { search }, signal }))

export const previewPlatformNotice = (draft: NoticeDraft) =>
  request.post<NoticeReach>('', `${NOTICES}preview/`, draft)

export const createPlatformNotice = (draft: NoticeDraft) =>
  request.post<Partial<PlatformNotice>>('', NOTICES, draft)

export const changePlatformNotice = (id: string | number, text: NoticeText) =>
  request.patch<Partial<PlatformNotice>>('', path(id), text)

/** Removes the notice from all inboxes. The operators keep its text and figures. */
export const endPlatformNotice = (id: string | number) => request.post('', `${path(id)}end/`)
