import type { RouteRecordRaw } from 'vue-router'
import { platformNoticeInboxRoute, platformNoticeRoute } from '@/utils/platformNotice'
import { page } from './page'
import { forStaff, pageMeta } from './record'

const notifications = { label: '알림', link: '/center/:code/notification/reservations' }
const inbox = { label: '받은 알림', link: '/center/:code/notification/inbox' }
const notices = { label: '알림 관리', link: '/center/:code/notification/platform' }
/** For notices of the service: every account may open them, whatever its permissions in the centre. */
const everyone = { accountOnly: true, staffAccess: { public: true } }

export const notificationRoutes: RouteRecordRaw[] = [
  ...forStaff([
    {
      path: 'notification/reservations',
      name: 'NotificationReservationList',
      component: page('pages/notification/NotificationReservationList'),
      meta: pageMeta('알림'),
    },
    {
      path: 'notification/send',
      name: 'NotificationSend',
      component: page('pages/notification/NotificationSend'),
      meta: pageMeta('문자 발송', notifications),
    },
  ]),
  {
    path: 'notification/inbox',
    name: 'NotificationInbox',
    component: page('pages/notification/NotificationInbox'),
    meta: { ...pageMeta('받은 알림'), ...everyone },
  },
  {
    path: 'notification/platform',
    name: 'PlatformNoticeList',
    component: page('pages/notification/NoticeList'),
    meta: { ...pageMeta('알림 관리', inbox), ...everyone, platformAdmin: true },
  },
  {
    path: 'notification/platform/create',
    name: 'PlatformNoticeCreate',
    component: page('pages/notification/NoticeForm'),
    meta: { ...pageMeta('알림 등록', notices), ...everyone, platformAdmin: true },
  },
  {
    path: 'notification/platform/:id/edit',
    name: 'PlatformNoticeEdit',
    component: page('pages/notification/NoticeForm'),
    meta: { ...pageMeta('알림 수정', notices), ...everyone, platformAdmin: true },
  },
  {
    path: 'notification/platform/:id',
    name: 'PlatformNoticeDetail',
    component: page('pages/notification/NoticeDetail'),
    meta: { ...pageMeta('알림 상세', notices), ...everyone, platformAdmin: true },
  },
]

/** Addresses that notices had before they moved into the inbox. */
export const oldNoticeRoutes: RouteRecordRaw[] = [
  {
    path: 'notices',
    alias: 'platform/notices',
    name: 'NoticeList',
    redirect: ({ params }) => platformNoticeInboxRoute(String(params.code)),
  },
  {
    path: 'notices/create',
    alias: 'platform/notices/create',
    name: 'NoticeCreate',
    redirect: ({ params }) => platformNoticeRoute(String(params.code), 'Create'),
  },
  {
    path: 'notices/:id/edit',
    alias: 'platform/notices/:id/edit',
    name: 'NoticeEdit',
    redirect: ({ params }) => platformNoticeRoute(String(params.code), 'Edit', String(params.id)),
  },
  {
    path: 'notices/:id',
    alias: 'platform/notices/:id',
    name: 'NoticeDetail',
    redirect: ({ params }) => platformNoticeInboxRoute(String(params.code), String(params.id)),
  },
]
