import type { RouteMeta, RouteRecordRaw } from 'vue-router'
import { DASHBOARD_ROLES } from '@/core/session/roles'
import type { BreadcrumbItem, RouteText } from './meta'

/** Returns the title and breadcrumbs of a page: its parent pages, then the page itself. */
export const pageMeta = (title: RouteText, ...parents: BreadcrumbItem[]): RouteMeta => ({
  title,
  breadcrumb: [...parents, { label: title }],
})

/** Roles that manage lessons; of the administrator roles only "admin" is among them. */
export const LESSON_ROLES = ['admin', 'staff', 'instructor']

/**
 * Limits routes about everybody in the centre to employees. Members and guardians have screens of their
 * own, and are redirected to their home page.
 */
export const forStaff = (routes: RouteRecordRaw[]) =>
  routes.map(
    (route) => ({ ...route, meta: { requireRoles: DASHBOARD_ROLES, ...route.meta } }) as RouteRecordRaw,
  )
