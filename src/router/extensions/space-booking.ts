import type { RouteRecordRaw } from 'vue-router'
import { toolFrame, toolStart } from './frame'

export const spaceBookingRoutes: RouteRecordRaw[] = [
  toolFrame('space-booking', [toolStart('space-booking', 'extensions/space-booking/SpaceBookingApp')]),
]
