import type { RouteLocationNormalizedLoaded, RouteRecordRaw } from 'vue-router'
import { page } from '../page'
import { LESSON_ROLES } from '../record'

interface Tool {
  /** Last part of the address; links use it. */
  path: string
  /** Identity for the centre's switch, the catalogue and the staff permission. */
  toolId: string
  featureName: string
  /** While switched off, lead to the list of extensions instead of starting the tool right here. */
  startInCatalog?: boolean
  /** Queries that stay in the address while moving inside the extension. */
  contextQueryKeys?: string[]
}

/** The trail above every screen of an extension begins here. */
export const extensions = { label: '확장기능', link: '/center/:code/extensions' }

/** An extension of the centre: its pages inside the shared frame that knows whether the tool is switched on. */
export const toolFrame = (
  { path, ...tool }: Tool,
  children: RouteRecordRaw[],
  requireRoles = LESSON_ROLES,
): RouteRecordRaw => ({
  path: `extensions/${path}`,
  component: page('extensions/shared/ToolAccessGate'),
  // Each tool has a gate of its own, also for whoever comes from another tool.
  props: { ...tool, key: tool.toolId },
  meta: { requireRoles },
  children,
})

/** A breadcrumb link to a page of the same centre that keeps these queries of the current address. */
export const linkKeeping =
  (name: string, ...keys: string[]) =>
  ({ params, query }: RouteLocationNormalizedLoaded) => ({
    name,
    params: { code: params.code },
    query: Object.fromEntries(keys.filter((key) => query[key]).map((key) => [key, query[key]])),
  })
