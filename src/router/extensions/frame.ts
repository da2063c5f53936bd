import type { RouteLocationNormalizedLoaded, RouteMeta, RouteRecordRaw } from 'vue-router'
import { extensionPath, extensions, type ExtensionId } from '@/utils/extensions'
import { memberText } from '../memberText'
import type { BreadcrumbItem } from '../meta'
import { page } from '../page'
import { LESSON_ROLES, titled } from '../record'

/** An extension of the centre: its pages inside the shared frame that knows whether the tool is switched on. */
export const toolFrame = (
  toolId: ExtensionId,
  children: RouteRecordRaw[],
  requireRoles = LESSON_ROLES,
): RouteRecordRaw => ({
  path: extensionPath(toolId),
  component: page('extensions/shared/ToolAccessGate'),
  // Each tool has a gate of its own, also for whoever comes from another tool.
  props: { toolId, key: toolId },
  meta: { requireRoles },
  children,
})

const catalog = { label: '확장기능', link: '/center/:code/extensions' }

/** The first screen of an extension. */
export const toolStart = (toolId: ExtensionId, path: string, meta?: RouteMeta): RouteRecordRaw => ({
  path: '',
  name: extensions[toolId].page,
  component: page(path),
  meta: { ...titled(memberText(extensions[toolId].title), catalog), ...meta },
})

/** The trail above its other screens; `keeps` names queries of the address that its first screen understands, too. */
export const trailOf = (toolId: ExtensionId, ...keeps: string[]): BreadcrumbItem[] => [
  catalog,
  {
    label: memberText(extensions[toolId].title),
    link: keeps.length
      ? linkKeeping(extensions[toolId].page, ...keeps)
      : `/center/:code/${extensionPath(toolId)}`,
  },
]

/** A step of the trail that is one of its records. */
export const recordOf = (toolId: ExtensionId, label: string, path: string): BreadcrumbItem => ({
  label,
  link: `/center/:code/${extensionPath(toolId)}/${path}`,
})

/** A breadcrumb link to a page of the same centre that keeps these queries of the current address. */
export const linkKeeping =
  (name: string, ...keys: string[]) =>
  ({ params, query }: RouteLocationNormalizedLoaded) => ({
    name,
    params: { code: params.code },
    query: Object.fromEntries(keys.filter((key) => query[key]).map((key) => [key, query[key]])),
  })
