import { writtenTime } from './dates'
import { plainAddress } from './links'

/** Roles that a notice of the service's operators can be sent to. */
export const PLATFORM_NOTICE_ROLES = [
  { value: 'admin', label: '기관 관리자' },
  { value: 'staff', label: '직원' },
  { value: 'member', label: '회원·보호자' },
] as const

type PlatformNoticeScreen = 'List' | 'Create' | 'Edit' | 'Detail'

interface NoticeAudience {
  target_roles?: string[] | null
  audience?: string | null
}

export function resolveNoticeTargetRoles(notice: NoticeAudience): string[] {
  if (Array.isArray(notice.target_roles) && notice.target_roles.length) return notice.target_roles
  if (notice.audience === 'operator') return ['admin', 'staff']
  if (notice.audience === 'user') return ['member']
  return PLATFORM_NOTICE_ROLES.map((role) => role.value)
}

export function formatNoticeAudience(notice: NoticeAudience): string {
  const targets = resolveNoticeTargetRoles(notice)
  const roles = PLATFORM_NOTICE_ROLES.filter((role) => targets.includes(role.value))
  return roles.length === PLATFORM_NOTICE_ROLES.length ? '전체' : roles.map((role) => role.label).join(' · ')
}

export const formatNoticeCenterScope = (notice: {
  center_scope?: string | null
  center_codes?: string[] | null
}) => (notice.center_scope === 'selected' ? `${notice.center_codes?.length ?? 0}개 기관` : '전체 기관')

export const formatNoticeStatus = (notice: { status?: string | null; ended_at?: string | null }) =>
  notice.status === 'ended' || notice.ended_at ? '게시 종료' : '게시 중'

/** A notice screen of the centre, or of the account when no centre is given. */
export const platformNoticeRoute = (
  centerCode: string | undefined,
  screen: PlatformNoticeScreen = 'List',
  id?: string | number,
) => ({
  name: `${centerCode ? '' : 'Personal'}PlatformNotice${screen}`,
  params: { ...(centerCode && { code: centerCode }), ...(id !== undefined && { id: String(id) }) },
})

/** The inbox narrowed to notices, with one of them open when its id is given. */
export const platformNoticeInboxRoute = (centerCode?: string, noticeId?: string | number) => ({
  name: centerCode ? 'NotificationInbox' : 'PersonalNotificationInbox',
  params: centerCode ? { code: centerCode } : {},
  query: { source: 'platform', ...(noticeId !== undefined && { notice: String(noticeId) }) },
})

/** Whether a notice contains HTML. Older ones are plain text. */
export const isFormattedNotice = (content: string) => /<\/?[a-z][^]*>/i.test(content)

/** Returns an address of the client or a plain web address, or '' for any other link. */
export function sanitizeNoticeLink(value: unknown): string {
  const link = typeof value === 'string' ? value.trim() : ''
  // oxlint-disable-next-line no-control-regex
  if (!link || /[\u0000-\u0020\\]/.test(link)) return ''
  if (link.startsWith('/')) return link.startsWith('//') ? '' : link
  return plainAddress(link)
}

export const formatNoticeDateTime = (value: string | null | undefined) => writtenTime(value) || '-'

/** Returns the id of a notice. Inbox entries contain it as "platform-12", links as "12". */
export const parseNoticeId = (value: unknown) =>
  /^(?:platform-)?([1-9]\d*)$/.exec(String(value ?? ''))?.[1] ?? ''

/** Whether the account may manage notices. The server says so in a header of each inbox response. */
export function canManageNotices(headers: object): boolean {
  const name = 'x-notice-can-manage'
  const value =
    'get' in headers && typeof headers.get === 'function'
      ? headers.get(name)
      : (headers as Record<string, unknown>)[name]
  return value === '1'
}
