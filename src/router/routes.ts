import type { RouteRecordRaw } from 'vue-router'
import { settings } from '@/core/settings'
import { accountRoutes, viewSwitchRoute } from './account'
import { accountNotificationRoutes } from './accountNotifications'
import { billingRoutes } from './billing'
import { centerFrameRoutes, centerHelpRoute, fullWindowRoutes } from './center'
import { consultationRoutes } from './consultation'
import { extensionRoutes } from './extensions'
import { myContractRoutes } from './extensions/contracts'
import { publicFormRoute } from './extensions/documents'
import { infoRoutes } from './info'
import { withKeys } from './keys'
import { lessonRoutes } from './lesson'
import { memberRoutes } from './member'
import { notificationRoutes, oldNoticeRoutes } from './notification'
import { paymentRoutes } from './payment'
import { scheduleRoutes } from './schedule'
import { centerShopRoutes, shopRoutes } from './shop'
import { staffRoutes } from './staff'
import { toolRoutes } from './tools'
import { transportRoutes } from './transport'
import { centerUtilityRoutes, utilityRoutes } from './utilities'

/** Placeholder for two routes from which the guard always redirects. */
const nothing = { render: () => null }

const centerRoutes: RouteRecordRaw = {
  path: '/center/:code',
  component: () => import('@/layouts/MainLayout.vue'),
  children: [
    { path: '', name: 'CenterRoot', component: nothing },
    ...billingRoutes,
    ...memberRoutes,
    ...staffRoutes,
    ...transportRoutes,
    ...lessonRoutes,
    ...paymentRoutes,
    ...notificationRoutes,
    ...scheduleRoutes,
    ...oldNoticeRoutes,
    ...extensionRoutes,
    ...toolRoutes,
    centerUtilityRoutes,
    centerShopRoutes(settings.shopPaused),
    ...consultationRoutes,
    centerHelpRoute,
    ...centerFrameRoutes,
  ],
}

export const routes = withKeys([
  viewSwitchRoute,
  { path: '/', name: 'Root', component: nothing, meta: { title: '오르베나', public: true } },
  ...fullWindowRoutes,
  centerRoutes,
  utilityRoutes,
  shopRoutes(settings.shopPaused),
  ...accountRoutes,
  publicFormRoute,
  ...myContractRoutes,
  accountNotificationRoutes,
  ...infoRoutes,
  { path: '/:pathMatch(.*)*', redirect: '/404' },
])
