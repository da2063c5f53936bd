import type { RouteRecordRaw } from 'vue-router'
import { page } from '../page'
import { titled } from '../record'
import { extensions, toolFrame } from './frame'

export const seatLockerRoutes: RouteRecordRaw[] = [
  toolFrame({ path: 'seat-lockers', toolId: 'seat-lockers', featureName: '좌석·사물함 관리' }, [
    {
      path: '',
      name: 'SeatLockers',
      component: page('extensions/seat-lockers/SeatLockersApp'),
      meta: titled('좌석·사물함 관리', extensions),
    },
  ]),
]
