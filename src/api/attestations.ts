import { EXTENSION_ROLES } from '@/core/session/roles'
import { request } from './request'

/** Permissions of the signed-in account for certificates of members and employees. */
const RIGHTS = ['member_view', 'member_issue', 'staff_view', 'staff_issue'] as const
export type AttestationPermissions = Record<'enabled' | (typeof RIGHTS)[number], boolean>

const NONE: AttestationPermissions = {
  enabled: false,
  member_view: false,
  member_issue: false,
  staff_view: false,
  staff_issue: false,
}

/** Returns no permissions if they can't be loaded. The permission to issue requires the one to view. */
export async function loadAttestationAccess(center: string, role: string): Promise<AttestationPermissions> {
  if (!center || !EXTENSION_ROLES.includes(role)) return NONE
  try {
    const answer = await request.get<{ enabled?: boolean; permissions?: Partial<AttestationPermissions> }>(
      center,
      '/documents/certificates/settings/',
    )
    const has = (right: (typeof RIGHTS)[number]) =>
      answer.enabled === true && answer.permissions?.[right] === true
    const [member_view, staff_view] = [has('member_view'), has('staff_view')]
    return {
      enabled: answer.enabled === true,
      member_view,
      member_issue: member_view && has('member_issue'),
      staff_view,
      staff_issue: staff_view && has('staff_issue'),
    }
  } catch {
    return NONE
  }
}
