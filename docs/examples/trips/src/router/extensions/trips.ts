import { recordBreadcrumb, extensionRoute, extensionHomeRoute, breadcrumbsOf } from './frame'
import { page } from '../page'
import { pageMeta } from '../record'
import { trips } from '@/extensions/trips/extension'

const list = breadcrumbsOf(trips)

export const tripRoutes = [
  extensionRoute(trips, [
    extensionHomeRoute(trips, 'extensions/trips/TripList'),
    {
      path: 'new',
      name: 'TripForm',
      component: page('extensions/trips/TripForm'),
      meta: pageMeta('체험학습 등록', ...list),
    },
    {
      path: ':tripId/edit',
      name: 'TripEdit',
      component: page('extensions/trips/TripForm'),
      meta: pageMeta('체험학습 수정', ...list, recordBreadcrumb(trips, '체험학습 상세', ':tripId')),
    },
    {
      path: ':tripId',
      name: 'TripDetail',
      component: page('extensions/trips/TripDetail'),
      meta: pageMeta('체험학습 상세', ...list),
    },
  ]),
]
