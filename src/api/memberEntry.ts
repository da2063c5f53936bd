import type { LocationQueryRaw } from 'vue-router'
import { EXTENSION_ROLES } from '@/core/session/roles'
import { request } from './request'

const FLAGS = ['view', 'request', 'review', 'templates'] as const
type Flag = (typeof FLAGS)[number]
/** Permissions of member screens for application and consent forms. */
type MemberEntryAccess = Record<Flag | 'enabled', boolean> & Record<string, unknown>

interface FormSettings {
  enabled?: boolean
  permissions?: Partial<Record<Flag, boolean>>
}
export const readFormSettings = (center: string, signal?: AbortSignal) =>
  request.get<FormSettings>(center, '/documents/forms/settings/', { signal })

/** Returns no permissions if they can't be loaded. */
export async function loadMemberEntryAccess(
  center: string | undefined,
  role: string | undefined,
): Promise<MemberEntryAccess> {
  if (!center || !EXTENSION_ROLES.includes(role ?? '')) return access({})
  try {
    return access((await readFormSettings(center)) ?? {})
  } catch {
    return access({})
  }
}

function access({ enabled, permissions = {} }: FormSettings): MemberEntryAccess {
  const flags = FLAGS.map((name) => [name, Boolean(enabled && permissions[name])])
  return { ...permissions, enabled: Boolean(enabled), ...Object.fromEntries(flags) }
}

export const formsExtensionRoute = (center: string, query: LocationQueryRaw = {}) => ({
  path: `/center/${encodeURIComponent(center)}/extensions/forms`,
  query,
})
export const formsRequestRoute = (center: string, requestId: number | string) =>
  formsExtensionRoute(center, { request: String(requestId) })

/** The newest forms that were sent for a member. */
export const listMemberForms = (center: string, member: number, signal?: AbortSignal) =>
  request.get<{ results: { id: number; created_at: string }[] }>(center, '/documents/forms/requests/', {
    params: { search: '', status: '', page: 1, page_size: 100, ordering: '-created_at', member },
    signal,
  })

/** Data from a submitted application form for the registration of a person. */
interface FormRegistration {
  fields: Record<string, unknown>
  /** The server refuses a registration when the form has changed since. */
  revision: number
}
export const readFormRegistration = (center: string, requestId: string, signal?: AbortSignal) =>
  request.get<FormRegistration>(
    center,
    `/documents/forms/requests/${encodeURIComponent(requestId)}/registration/`,
    { signal },
  )
