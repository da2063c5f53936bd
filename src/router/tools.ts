/*
 * Routes the list of extensions and forwards former addresses to their present ones. `toToday`
 * serves both `tools` routes and leaves the mapping to `legacyToolsRedirect`.
 */
import { parseQuery, stringifyQuery, type RouteLocation, type RouteRecordRaw } from 'vue-router'
import { DASHBOARD_ROLES } from '@/core/session/roles'
import { legacyToolsRedirect } from './legacyTools'
import { page } from './page'
import { pageMeta } from './record'

function toToday({ path, query, hash }: RouteLocation) {
  // The helper works on strings, so the query is written out and parsed again: a result of
  // `/a?b=1` becomes the path `/a` and the query `{ b: '1' }`.
  const [address = '', search = ''] = legacyToolsRedirect(path, stringifyQuery(query)).split('?')
  return { path: address, query: parseQuery(search), hash }
}

/** The list of extensions, and the former addresses of extensions and utilities. */
export const toolRoutes: RouteRecordRaw[] = [
  {
    path: 'extensions',
    name: 'ExtensionsList',
    component: page('pages/extensions/ExtensionsList'),
    meta: { ...pageMeta('확장기능'), requireRoles: DASHBOARD_ROLES },
  },
  {
    path: 'extensions/match-scoring/:pathMatch(.*)*',
    // The empty query matters: without it the router would carry the old address's query over.
    redirect: ({ params }) => ({
      name: 'CenterMatchScoreboard',
      params: { code: params.code },
      query: {},
    }),
  },
  { path: 'tools', name: 'ToolsList', redirect: toToday },
  { path: 'tools/:pathMatch(.*)*', redirect: toToday },
]
