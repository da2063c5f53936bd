import type { RouteMeta } from 'vue-router'
import type { BreadcrumbItem, RouteText } from './meta'

/** Title of a page and the trail above it: its parent pages, then the page itself. */
export const titled = (title: RouteText, ...parents: BreadcrumbItem[]): RouteMeta => ({
  title,
  breadcrumb: [...parents, { label: title }],
})

/** Who runs lessons; of the administrator roles only "admin" is among them. */
export const LESSON_ROLES = ['admin', 'staff', 'instructor']
