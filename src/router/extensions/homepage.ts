import type { RouteRecordRaw } from 'vue-router'
import { page } from '../page'
import { titled } from '../record'
import { extensions, toolFrame } from './frame'

export const homepageRoutes: RouteRecordRaw[] = [
  toolFrame(
    { path: 'homepage', toolId: 'homepage', featureName: '홈페이지', startInCatalog: true },
    [
      {
        path: '',
        name: 'HomepageEditor',
        component: page('extensions/homepage/HomepageApp'),
        meta: titled('홈페이지', extensions),
      },
    ],
    ['admin'],
  ),
  // Addresses from the time when the homepage was a part of the settings.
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
