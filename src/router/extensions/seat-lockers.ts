import type { RouteRecordRaw } from 'vue-router'
import { extensionRoute, extensionHomeRoute } from './frame'

export const seatLockerRoutes: RouteRecordRaw[] = [
  extensionRoute('seat-lockers', [
    extensionHomeRoute('seat-lockers', 'extensions/seat-lockers/SeatLockersApp'),
  ]),
]
