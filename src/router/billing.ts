import type { RouteRecordRaw } from 'vue-router'
import { ADMIN_ROLES } from '@/core/session/roles'
import { page } from './page'
import { titled } from './record'

/** Pages for the centre's plan and its payments to the service. */
export const billingRoutes: RouteRecordRaw[] = [
  {
    path: 'billing',
    name: 'BillingPage',
    component: page('pages/billing/Billing'),
    meta: { ...titled('요금 안내'), requireRoles: ADMIN_ROLES },
  },
  {
    path: 'billing/result',
    name: 'BillingResultPage',
    component: page('pages/billing/BillingResult'),
    meta: {
      ...titled('결제 결과', { label: '요금 안내', link: '/center/:code/billing' }),
      requireRoles: ADMIN_ROLES,
    },
  },
]
