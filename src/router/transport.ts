import { page } from './page'
import { forStaff, titled } from './record'

const transport = { label: '차량', link: '/center/:code/transport/plans' }

export const transportRoutes = forStaff([
  {
    path: 'transport/plans',
    name: 'TransportList',
    component: page('pages/transport/TransportList'),
    meta: titled('차량'),
  },
  {
    path: 'transport/vehicles/:id',
    name: 'VehiclePlanDetail',
    component: page('pages/transport/VehiclePlanDetail'),
    meta: titled('차량 스케줄', transport),
  },
  {
    path: 'transport/vehicles/:id/sessions',
    name: 'VehicleSessionManage',
    component: page('pages/transport/SessionManage'),
    meta: titled('운행 시간 관리', transport),
  },
  {
    path: 'transport/boarding',
    name: 'DriverBoarding',
    component: page('pages/transport/DriverBoarding'),
    meta: titled('탑승 처리', transport),
  },
  {
    path: 'transport/today',
    name: 'TransportToday',
    component: page('pages/transport/TransportToday'),
    meta: titled('운행 처리', transport),
  },
  {
    path: 'transport/dashboard',
    name: 'DriverDashboard',
    component: page('pages/transport/DriverDashboard'),
    meta: titled('운행 현황', { label: '현황', link: '/center/:code/dashboard' }),
  },
])
