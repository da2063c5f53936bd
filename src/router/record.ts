import type { RouteMeta, RouteRecordRaw } from 'vue-router'
import { DASHBOARD_ROLES } from '@/core/session/roles'
import type { BreadcrumbItem, RouteText } from './meta'

/** Title of a page and the trail above it: its parent pages, then the page itself. */
export const titled = (title: RouteText, ...parents: BreadcrumbItem[]): RouteMeta => ({
  title,
  breadcrumb: [...parents, { label: title }],
})

/** Who runs lessons; of the administrator roles only "admin" is among them. */
export const LESSON_ROLES = ['admin', 'staff', 'instructor']

/** Screens about everybody in the centre: members and guardians, who have screens of their own, are led home from there. */
export const forStaff = (routes: RouteRecordRaw[]) =>
  routes.map(
    (route) => ({ ...route, meta: { requireRoles: DASHBOARD_ROLES, ...route.meta } }) as RouteRecordRaw,
  )
