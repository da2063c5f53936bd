import type { RouteRecordRaw } from 'vue-router'
import { toolFrame, toolStart } from './frame'

export const seatLockerRoutes: RouteRecordRaw[] = [
  toolFrame('seat-lockers', [toolStart('seat-lockers', 'extensions/seat-lockers/SeatLockersApp')]),
]
