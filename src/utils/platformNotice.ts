import { writtenTime } from './dates'
import { plainAddress } from './links'

/** Notices that the service's operators post to centres: who they are for, where they open, what may be linked. */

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

/** Older notices are plain text. */
export const isFormattedNotice = (content: string) => /<\/?[a-z][^]*>/i.test(content)

/** An address of the client itself or a plain web address; anything else is not to be followed. */
export function sanitizeNoticeLink(value: unknown): string {
  const link = typeof value === 'string' ? value.trim() : ''
  // oxlint-disable-next-line no-control-regex
  if (!link || /[\u0000-\u0020\\]/.test(link)) return ''
  if (link.startsWith('/')) return link.startsWith('//') ? '' : link
  return plainAddress(link)
}

export const formatNoticeDateTime = (value: string | null | undefined) => writtenTime(value) || '-'

/** Inbox entries name a notice "platform-12"; links name it "12". */
export const parseNoticeId = (value: unknown) =>
  /^(?:platform-)?([1-9]\d*)$/.exec(String(value ?? ''))?.[1] ?? ''

/** The server says with each inbox answer whether the account may manage notices. */
export function canManageNotices(headers: object): boolean {
  const name = 'x-notice-can-manage'
  const value =
    'get' in headers && typeof headers.get === 'function'
      ? headers.get(name)
      : (headers as Record<string, unknown>)[name]
  return value === '1'
}
