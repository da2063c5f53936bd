import type { RouteRecordRaw } from 'vue-router'
import { routes } from '@/router/routes'

/** Returns all routes of the client with empty pages. */
export const routesWithoutPages = (records: readonly RouteRecordRaw[] = routes): RouteRecordRaw[] =>
  records.map(
    (record) =>
      ({
        ...record,
        component: record.redirect ? undefined : { render: () => null },
        children: record.children && routesWithoutPages(record.children),
      }) as RouteRecordRaw,
  )
