import type { RouteRecordRaw } from 'vue-router'
import { routes } from '@/router/routes'

/** Every address and name of the client; nothing loads and nothing shows. */
export const routesWithoutPages = (records: readonly RouteRecordRaw[] = routes): RouteRecordRaw[] =>
  records.map(
    (record) =>
      ({
        ...record,
        component: record.redirect ? undefined : { render: () => null },
        children: record.children && routesWithoutPages(record.children),
      }) as RouteRecordRaw,
  )
