import type { RouteRecordRaw } from 'vue-router'
import { extensionRoute, extensionHomeRoute } from './frame'

export const spaceBookingRoutes: RouteRecordRaw[] = [
  extensionRoute('space-booking', [
    extensionHomeRoute('space-booking', 'extensions/space-booking/SpaceBookingApp'),
  ]),
]
