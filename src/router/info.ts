import type { RouteRecordRaw } from 'vue-router'
import { page } from './page'
import { pageMeta } from './record'

/** Help, terms and error pages. */
export const infoRoutes: RouteRecordRaw[] = [
  {
    path: '/help',
    name: 'Help',
    component: page('pages/Knowledge/HelpStandalone'),
    meta: { title: '도움말', public: true, accountOnly: true },
  },
  { path: '/terms', name: 'Terms', component: page('pages/user/TermsPage'), meta: { title: '이용약관' } },
  {
    path: '/privacy',
    name: 'Privacy',
    component: page('pages/user/PrivacyPage'),
    meta: { title: '개인정보 처리방침' },
  },
  {
    path: '/401',
    name: 'Unauthorized',
    component: page('pages/error/Unauthorized'),
    meta: pageMeta('401 권한 없음'),
  },
  {
    path: '/403',
    name: 'Forbidden',
    component: page('pages/error/Forbidden'),
    meta: pageMeta('403 접근 금지'),
  },
  {
    path: '/404',
    name: 'NotFound',
    component: page('pages/error/NotFound'),
    meta: pageMeta('404 페이지 없음'),
  },
  {
    path: '/500',
    name: 'ServerError',
    component: page('pages/error/ServerError'),
    meta: pageMeta('500 서버 오류'),
  },
]
