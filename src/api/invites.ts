import type { CenterMembership } from '@/core/center/centerEntry'
import { EMPLOYEE_ROLES } from '@/core/session/roles'
import { request } from './request'

/** The centre, person and role that an invite connects an account to, as texts from the server. */
export interface InvitePreview {
  center_label: string
  /** Names the member or employee. */
  member_label: string
  role_label: string
  role?: string
}
/** The centre that the account now belongs to, and its role there. */
export type InviteAcceptance = CenterMembership

export const previewInvite = (slug: string) =>
  request.get<InvitePreview>('', '/invites/preview/', { params: { slug } })

const ROLES = ['admin', ...EMPLOYEE_ROLES, 'member']

export async function acceptInvite(slug: string) {
  const center = await request.post<InviteAcceptance>('', '/invites/accept/', { slug })
  if (!center?.center_code || !ROLES.includes(center.role)) throw new Error('No connected centre')
  return center
}
