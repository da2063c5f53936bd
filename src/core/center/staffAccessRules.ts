import type { RouteMeta, RouteRecordName } from 'vue-router'
import { extensions, type ExtensionId } from '../../utils/extensions'
import { isPublicRoute, type StaffAccessRule } from '../navigation/routeRules'
import { normalizeRole, EMPLOYEE_ROLES } from '../session/roles'

export interface StaffAccessResource {
  key: string
  group: 'core' | 'extensions'
  /** False switches the resource off, whatever its permissions say; a missing value counts as on. */
  enabled?: boolean
  permissions: Record<string, boolean>
  /** "assigned": only the records assigned to the employee. */
  scope: 'all' | 'assigned'
}

/** What one employee's account may do in one centre. */
export interface StaffAccess {
  /** Another one: something in it has changed. */
  revision?: unknown
  resources: StaffAccessResource[]
}

/** "any" is no permission of its own: it passes with whichever the resource grants. */
export function canStaffAccess(access: StaffAccess | undefined, key: string, action = 'view'): boolean {
  const resource = access?.resources.find((entry) => entry.key === key)
  if (!resource || resource.enabled === false) return false
  const permissions = resource.permissions ?? {}
  const some = Object.values(permissions).includes(true)
  if (action === 'any') return some
  if (action === 'view' && resource.group === 'extensions' && !('view' in permissions))
    return key === 'document-certificates'
      ? permissions.member_view === true || permissions.staff_view === true
      : some
  return permissions[action] === true
}

export const hasExtensionAccess = (access: StaffAccess | undefined) =>
  !!access?.resources.some(({ group, key }) => group === 'extensions' && canStaffAccess(access, key, 'any'))

interface TargetRoute {
  path: string
  meta: RouteMeta
  matched: { props: Record<string, unknown> }[]
}

const AREA_KEYS: Record<string, string> = {
  member: 'members',
  staff: 'staff',
  lesson: 'lessons',
  payment: 'payments',
  transport: 'transport',
  consultation: 'consultation',
  schedule: 'schedule',
  calendar: 'schedule',
  notification: 'notifications',
  billing: 'billing',
}
const EDITING = /\/(create|new|edit)$/
const MANAGING = /\/(create|new|edit|send|sessions|schedule)$/

export function routeStaffAccessRule(route: TargetRoute): StaffAccessRule {
  if (route.meta.staffAccess) return route.meta.staffAccess
  const path = route.path.replace(/\/+$/, '')
  for (const { props } of route.matched) {
    const toolId = (props?.default as { toolId?: string } | undefined)?.toolId
    if (!toolId) continue
    // A tool that names no permission for writing needs "manage": who may only look opens no form.
    const write = extensions[toolId as ExtensionId]?.write ?? 'manage'
    return { key: toolId, action: EDITING.test(path) ? write : 'view' }
  }
  return route.meta.accountOnly ? { public: true } : pathRule(path.replace(/^\/center\/[^/]+\/?/, ''))
}

/** The rule of a centre screen by its path below the centre; the first line that fits decides. */
function pathRule(path: string): StaffAccessRule {
  const under = (...folders: string[]) =>
    folders.some((folder) => path === folder || path.startsWith(`${folder}/`))

  if (path === 'dashboard' || path === 'knowledge') return { public: true }
  if (path === 'statistics') return { anyView: ['members', 'consultation', 'payments'] }
  if (path === 'notification/inbox' || path === 'attendance/lock') return { public: true }
  if (path.startsWith('platform/') || under('shop', 'staff-mine')) return { public: true }
  if (path === 'extensions') return { extensions: true }
  if (under('utilities')) return { key: 'utilities', action: 'view' }
  if (under('center/setting')) return { admin: true }
  if (under('prospect')) return { key: 'members', action: 'prospects', manage: EDITING.test(path) }
  if (under('transport/boarding', 'transport/today')) return { key: 'transport', action: 'manage' }
  if (/^lesson\/[^/]+\/(attendance|leave)(\/|$)/.test(path))
    return { key: 'attendance', action: /\/(admin|user|leave)$/.test(path) ? 'manage' : 'view' }
  const key = AREA_KEYS[path.split('/')[0]!]
  return key ? { key, action: MANAGING.test(path) ? 'manage' : 'view' } : { denied: true }
}

/**
 * Whether somebody may open a route: in centres employees by their permissions, everyone else by role. The router's guard goes by
 * it, and whatever offers a way.
 */
export function mayOpen(
  route: TargetRoute & { name?: RouteRecordName | null },
  role: string,
  access?: StaffAccess,
) {
  if (isPublicRoute(route)) return true
  if (route.path.startsWith('/center/') && EMPLOYEE_ROLES.includes(role)) return canAccessRoute(access, route)
  const roles = route.meta.requireRoles ?? route.meta.rolesAllowed
  return !roles || roles.some((admitted) => normalizeRole(admitted) === normalizeRole(role))
}

/** Whether an employee with these permissions may open the route; while they are unknown, only what is open to all. */
export function canAccessRoute(access: StaffAccess | undefined, route: TargetRoute): boolean {
  const rule = routeStaffAccessRule(route)
  if (rule.public) return true
  if (rule.extensions) return hasExtensionAccess(access)
  if (rule.anyView) return rule.anyView.some((key) => canStaffAccess(access, key))
  if (!rule.key || rule.admin || rule.denied) return false
  return (
    canStaffAccess(access, rule.key, rule.action) &&
    (!rule.manage || canStaffAccess(access, rule.key, 'manage'))
  )
}
