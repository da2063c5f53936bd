import { toolFrame, toolStart, trailOf } from '@/router/extensions/frame'
import { page } from '@/router/page'
import { titled } from '@/router/record'
import { trips } from './extension'

const list = trailOf(trips)

export const tripRoutes = [
  toolFrame(trips, [
    toolStart(trips, 'extensions/trips/TripList'),
    {
      path: 'new',
      name: 'TripForm',
      component: page('extensions/trips/TripForm'),
      meta: titled('체험학습 등록', ...list),
    },
    {
      path: ':tripId',
      name: 'TripDetail',
      component: page('extensions/trips/TripDetail'),
      meta: titled('체험학습 상세', ...list),
    },
  ]),
]
