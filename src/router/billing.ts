import type { RouteRecordRaw } from 'vue-router'
import { ADMIN_ROLES } from '@/core/session/roles'
import { page } from './page'
import { pageMeta } from './record'

/** Pages for the centre's plan and its payments to the service. */
export const billingRoutes: RouteRecordRaw[] = [
  {
    path: 'billing',
    name: 'BillingPage',
    component: page('pages/billing/Billing'),
    meta: { ...pageMeta('요금 안내'), requireRoles: ADMIN_ROLES },
  },
  {
    path: 'billing/result',
    name: 'BillingResultPage',
    component: page('pages/billing/BillingResult'),
    meta: {
      ...pageMeta('결제 결과', { label: '요금 안내', link: '/center/:code/billing' }),
      requireRoles: ADMIN_ROLES,
    },
  },
]
