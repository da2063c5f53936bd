import { apiClient } from '@/core/apiClient'
import { settings } from '@/core/settings'
import { listOf } from '@/utils/listOf'
import { canManageNotices } from '@/utils/platformNotice'
import type { NoticeAttachment } from './platformNotices'
import { request } from './request'

/** The inbox belongs to the account: the same in every centre, and without one. */
const INBOX = '/notification/inbox/'

/** What a notification is about; which of them it names depends on its kind. */
interface InboxItemData {
  center_code?: unknown
  lesson_id?: unknown
  member_id?: unknown
  entry_id?: unknown
  participant_id?: unknown
}
export interface InboxItem {
  /** A notice of the service is "platform-" and its number. */
  id: number | string
  /** "platform" in either: a notice of the service. */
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
  /** Of one notice that was read by itself. */
  content?: string
  attachments?: NoticeAttachment[]
}
export interface InboxPage {
  rows: InboxItem[]
  /** Of all pages; the further ones don't tell. */
  count: number
  /** Names the next page for `listMoreInbox`; empty on the last one. */
  next: string
  canManageNotices: boolean
}
interface InboxQuery {
  search: string
  source: 'all' | 'platform'
  /** Only while it narrows the list. */
  unread?: 1
}

/** `skipProgress` for what nobody waits for. */
export const listInbox = (
  params: InboxQuery,
  options: { signal?: AbortSignal; skipProgress?: boolean } = {},
) => readPage(INBOX, { params, ...options })

/** The page that an earlier one has named. Whatever host stands there, only the service's own is asked. */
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

/** A notice of the service is only hidden from this account. */
export const deleteInboxItem = (id: InboxItem['id']) =>
  request.delete('', `${INBOX}${encodeURIComponent(id)}/`)

export async function readUnreadInboxCount(signal: AbortSignal): Promise<number> {
  const params = { unread: 1, count_only: 1 }
  const options = { params, signal, skipProgress: true }
  const { count } = await request.get<{ count?: number }>('', INBOX, options)
  return Number(count) || 0
}
