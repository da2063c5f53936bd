import { page } from './page'
import { forStaff, pageMeta } from './record'

export const lostItemRoutes = forStaff([
  {
    path: 'lost-items',
    name: 'LostItemList',
    component: page('pages/lost-items/LostItemList'),
    meta: { ...pageMeta('분실물'), staffAccess: { key: 'members', action: 'view' } },
  },
])
