/*
 * Declares the homepage tool, with the frame's default roles replaced by `admin` alone, and
 * redirects its former addresses to the editor.
 */
import type { RouteRecordRaw } from 'vue-router'
import { extensionRoute, extensionHomeRoute } from './frame'

export const homepageRoutes: RouteRecordRaw[] = [
  extensionRoute('homepage', [extensionHomeRoute('homepage', 'extensions/homepage/HomepageApp')], ['admin']),
  // Former addresses: the homepage was once part of the settings.
  {
    path: 'center/setting/homepage',
    alias: ['homepage', 'homepage/edit'],
    // Keeps the centre, query and hash, so `homepage?a=1#top` arrives with both parts.
    redirect: ({ params, query, hash }) => ({
      name: 'HomepageEditor',
      params: { code: params.code },
      query,
      hash,
    }),
  },
]
