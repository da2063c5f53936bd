import type { RouteRecordRaw } from 'vue-router'
import { page } from '../page'
import { titled } from '../record'
import { extensions, toolFrame } from './frame'

export const spaceBookingRoutes: RouteRecordRaw[] = [
  toolFrame({ path: 'space-booking', toolId: 'space-booking', featureName: '공간·시설 예약' }, [
    {
      path: '',
      name: 'SpaceBooking',
      component: page('extensions/space-booking/SpaceBookingApp'),
      meta: titled('공간·시설 예약', extensions),
    },
  ]),
]
