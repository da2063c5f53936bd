import { apiClient } from '@/core/apiClient'
import type { CenterMembership } from '@/core/center/centerEntry'
import { EMPLOYEE_ROLES } from '@/core/session/roles'

/** What an invite connects an account to, in the server's words. */
export interface InvitePreview {
  center_label: string
  /** The record of a member or an employee. */
  member_label: string
  role_label: string
  role?: string
}
/** The centre that the account now belongs to, and its role there. */
export type InviteAcceptance = CenterMembership

export const previewInvite = async (slug: string) =>
  (await apiClient.get<InvitePreview>('/invites/preview/', { params: { slug } })).data

const ROLES = ['admin', ...EMPLOYEE_ROLES, 'member']

export async function acceptInvite(slug: string) {
  const { data } = await apiClient.post<InviteAcceptance>('/invites/accept/', { slug })
  if (!data?.center_code || !ROLES.includes(data.role)) throw new Error('No connected centre')
  return data
}
