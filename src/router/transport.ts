/*
 * Defines the transport screens of a centre, from plans and vehicles to boarding, and passes them
 * together through `forStaff`. The list of plans is the parent of the other screens, except for
 * the driver's dashboard, which leads back to the centre's general dashboard. Paths are relative,
 * whereas the parent links are written in full with `:code` as a placeholder.
 */
import { page } from './page'
import { forStaff, pageMeta } from './record'

const transport = { label: '차량', link: '/center/:code/transport/plans' }

export const transportRoutes = forStaff([
  {
    path: 'transport/plans',
    name: 'TransportList',
    component: page('pages/transport/TransportList'),
    meta: pageMeta('차량'),
  },
  {
    path: 'transport/vehicles/:id',
    name: 'VehiclePlanDetail',
    component: page('pages/transport/VehiclePlanDetail'),
    meta: pageMeta('차량 스케줄', transport),
  },
  {
    path: 'transport/vehicles/:id/sessions',
    name: 'VehicleSessionManage',
    component: page('pages/transport/SessionManage'),
    meta: pageMeta('운행 시간 관리', transport),
  },
  {
    path: 'transport/boarding',
    name: 'DriverBoarding',
    component: page('pages/transport/DriverBoarding'),
    meta: pageMeta('탑승 처리', transport),
  },
  {
    path: 'transport/today',
    name: 'TransportToday',
    component: page('pages/transport/TransportToday'),
    meta: pageMeta('운행 처리', transport),
  },
  {
    path: 'transport/dashboard',
    name: 'DriverDashboard',
    component: page('pages/transport/DriverDashboard'),
    meta: pageMeta('운행 현황', { label: '현황', link: '/center/:code/dashboard' }),
  },
])
