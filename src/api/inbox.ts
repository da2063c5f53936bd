import { apiClient } from '@/core/apiClient'
import { settings } from '@/core/settings'
import { listOf } from '@/utils/listOf'
import { canManageNotices } from '@/utils/platformNotice'
import type { NoticeAttachment } from './platformNotices'
import { request } from './request'

/** The inbox belongs to the account: the same in every centre, and without one. */
const INBOX = '/notification/inbox/'

/** References of a notification. Which of them are set depends on its kind. */
interface InboxItemData {
  center_code?: unknown
  lesson_id?: unknown
  member_id?: unknown
  entry_id?: unknown
  participant_id?: unknown
}
export interface InboxItem {
  /** A number, or "platform-" and a number for a notice of the service. */
  id: number | string
  /** For notices of the service, `kind` or `source` is "platform". */
  kind?: string
  source?: string
  notice_id?: number
  title?: string
  /** Plain text. */
  body?: string
  sender?: string
  alert_type?: string
  send_type?: string
  read_at?: string | null
  created_at?: string | null
  data?: InboxItemData | null
  /** Set only if a single notice is loaded. */
  content?: string
  attachments?: NoticeAttachment[]
}
export interface InboxPage {
  rows: InboxItem[]
  /** Number of entries on all pages. Only the first page contains it. */
  count: number
  /** Names the next page for `listMoreInbox`; empty on the last one. */
  next: string
  canManageNotices: boolean
}
interface InboxQuery {
  search: string
  source: 'all' | 'platform'
  /** Lists unread entries only. Leave it out to list all. */
  unread?: 1
}

/** Set `skipProgress` for requests in the background. */
export const listInbox = (
  params: InboxQuery,
  options: { signal?: AbortSignal; skipProgress?: boolean } = {},
) => readPage(INBOX, { params, ...options })

/** Loads the page that `next` of an earlier one names. Only its path is used: the request always goes to the service itself. */
export function listMoreInbox(next: string, options: { signal?: AbortSignal; skipProgress?: boolean } = {}) {
  const { origin } = new URL(settings.apiBaseUrl)
  const { pathname, search } = new URL(next, origin)
  return readPage(`${origin}${pathname}${search}`, options)
}

async function readPage(
  url: string,
  options: { params?: InboxQuery; signal?: AbortSignal; skipProgress?: boolean },
): Promise<InboxPage> {
  const { data, headers } = await apiClient.get(url, options)
  const rows = listOf<InboxItem>(data)
  return {
    rows,
    count: Number(data?.count) || rows.length,
    next: String(data?.next ?? ''),
    canManageNotices: data?.can_manage_platform_notices === true || canManageNotices(headers),
  }
}

export const readInboxNotice = (noticeId: string | number, signal?: AbortSignal) =>
  request.get<InboxItem>('', `${INBOX}platform-${encodeURIComponent(noticeId)}/`, { signal })

export const markInboxItemRead = (id: InboxItem['id']) =>
  request.post<{ read_at?: string | null }>('', `${INBOX}${encodeURIComponent(id)}/read/`)

/** Deletes an entry. A notice of the service is only hidden from this account. */
export const deleteInboxItem = (id: InboxItem['id']) =>
  request.delete('', `${INBOX}${encodeURIComponent(id)}/`)

export async function readUnreadInboxCount(signal: AbortSignal): Promise<number> {
  const params = { unread: 1, count_only: 1 }
  const options = { params, signal, skipProgress: true }
  const { count } = await request.get<{ count?: number }>('', INBOX, options)
  return Number(count) || 0
}
