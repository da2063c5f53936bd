import type { RouteRecordRaw } from 'vue-router'
import { toolFrame, toolStart } from './frame'

export const homepageRoutes: RouteRecordRaw[] = [
  toolFrame('homepage', [toolStart('homepage', 'extensions/homepage/HomepageApp')], ['admin']),
  // Former addresses: the homepage was once part of the settings.
  {
    path: 'center/setting/homepage',
    alias: ['homepage', 'homepage/edit'],
    redirect: ({ params, query, hash }) => ({
      name: 'HomepageEditor',
      params: { code: params.code },
      query,
      hash,
    }),
  },
]
