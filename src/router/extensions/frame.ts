import type { RouteLocationNormalizedLoaded, RouteMeta, RouteRecordRaw } from 'vue-router'
import { extensionPath, extensions, type ExtensionId } from '@/utils/extensions'
import { memberText } from '../memberText'
import type { BreadcrumbItem } from '../meta'
import { page } from '../page'
import { LESSON_ROLES, pageMeta } from '../record'

/**
 * Returns the route of an extension: its pages inside a shared frame, which checks whether the centre uses
 * the tool.
 */
export const extensionRoute = (
  toolId: ExtensionId,
  children: RouteRecordRaw[],
  requireRoles = LESSON_ROLES,
): RouteRecordRaw => ({
  path: extensionPath(toolId),
  component: page('extensions/shared/ToolAccessGate'),
  // `key`: creates a new component for each extension, also when people come from another one.
  props: { toolId, key: toolId },
  meta: { requireRoles },
  children,
})

const catalog = { label: '확장기능', link: '/center/:code/extensions' }

/** Returns the route of an extension's first screen. */
export const extensionHomeRoute = (toolId: ExtensionId, path: string, meta?: RouteMeta): RouteRecordRaw => ({
  path: '',
  name: extensions[toolId].page,
  component: page(path),
  meta: { ...pageMeta(memberText(extensions[toolId].title), catalog), ...meta },
})

/**
 * Returns the breadcrumbs above an extension's other screens. `keeps`: query parameters that its first
 * screen understands as well.
 */
export const breadcrumbsOf = (toolId: ExtensionId, ...keeps: string[]): BreadcrumbItem[] => [
  catalog,
  {
    label: memberText(extensions[toolId].title),
    link: keeps.length
      ? linkWithQuery(extensions[toolId].page, ...keeps)
      : `/center/:code/${extensionPath(toolId)}`,
  },
]

/** Returns the breadcrumb of one of the extension's records. */
export const recordBreadcrumb = (toolId: ExtensionId, label: string, path: string): BreadcrumbItem => ({
  label,
  link: `/center/:code/${extensionPath(toolId)}/${path}`,
})

/** Returns a breadcrumb link to a page of the same centre that keeps these query parameters. */
export const linkWithQuery =
  (name: string, ...keys: string[]) =>
  ({ params, query }: RouteLocationNormalizedLoaded) => ({
    name,
    params: { code: params.code },
    query: Object.fromEntries(keys.filter((key) => query[key]).map((key) => [key, query[key]])),
  })
