/*
 * Declares the notification pages that belong to the account rather than to a centre. The parent
 * route supplies the layout and `accountOnly`, which Vue Router merges into the meta of its
 * children. The bare address redirects to the inbox, and the pages under `platform` also carry
 * `platformAdmin`.
 */
import type { RouteRecordRaw } from 'vue-router'
import { page } from './page'
import { pageMeta } from './record'

/**
 * First breadcrumb of the pages here; `notices` follows it on the pages under `platform`, so the
 * order of the two arguments matters.
 */
const inbox = { label: '받은 알림', link: '/notification/inbox' }
const notices = { label: '알림 관리', link: '/notification/platform' }

/** The inbox and the notices of the account, open without a centre. */
export const accountNotificationRoutes: RouteRecordRaw = {
  path: '/notification',
  // Loaded on the first visit and kept mounted while people move between the child pages.
  component: () => import('@/layouts/AccountNotificationLayout.vue'),
  meta: { accountOnly: true },
  children: [
    { path: '', redirect: { name: 'PersonalNotificationInbox' } },
    {
      path: 'inbox',
      name: 'PersonalNotificationInbox',
      component: page('pages/notification/NotificationInbox'),
      meta: { title: '받은 알림', breadcrumb: [inbox] },
    },
    {
      path: 'platform',
      name: 'PersonalPlatformNoticeList',
      component: page('pages/notification/NoticeList'),
      meta: { title: '알림 관리', breadcrumb: [inbox, notices], platformAdmin: true },
    },
    {
      path: 'platform/create',
      name: 'PersonalPlatformNoticeCreate',
      component: page('pages/notification/NoticeForm'),
      meta: { ...pageMeta('알림 등록', inbox, notices), platformAdmin: true },
    },
    {
      path: 'platform/:id/edit',
      name: 'PersonalPlatformNoticeEdit',
      component: page('pages/notification/NoticeForm'),
      meta: { ...pageMeta('알림 수정', inbox, notices), platformAdmin: true },
    },
    {
      path: 'platform/:id',
      name: 'PersonalPlatformNoticeDetail',
      component: page('pages/notification/NoticeDetail'),
      meta: { ...pageMeta('알림 상세', inbox, notices), platformAdmin: true },
    },
  ],
}
