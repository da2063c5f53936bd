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

/** Permissions of one employee's account in one centre. */
export interface StaffAccess {
  /** Changes with every change of the permissions. */
  revision?: unknown
  resources: StaffAccessResource[]
}

/** Whether an action is permitted. "any" stands for at least one permission of the resource. */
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
    // A tool without a permission for writing needs "manage": people who may only view it can't open its
    // forms.
    const write = extensions[toolId as ExtensionId]?.write ?? 'manage'
    return { key: toolId, action: EDITING.test(path) ? write : 'view' }
  }
  return route.meta.accountOnly ? { public: true } : pathRule(path.replace(/^\/center\/[^/]+\/?/, ''))
}

/** Returns the rule for a centre's screen by its path below the centre. The first matching line decides. */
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
 * Whether a role may open a route: in centres employees by their permissions, everyone else by role. Used
 * by the router's guard and by everything that offers a link.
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
