/*
 * Defines the staff screens of a centre as relative paths, passed together through `forStaff`.
 * Creating and editing share one form component; only the edit route supplies an `id`. The detail
 * and form screens name the staff list as their parent, whose link keeps `:code` as a placeholder.
 */
import { page } from './page'
import { forStaff, pageMeta } from './record'

const staff = { label: '직원', link: '/center/:code/staff' }

export const staffRoutes = forStaff([
  { path: 'staff', name: 'StaffList', component: page('pages/staff/StaffList'), meta: pageMeta('직원') },
  {
    path: 'staff/create',
    name: 'StaffCreate',
    component: page('pages/staff/StaffForm'),
    meta: pageMeta('직원 등록', staff),
  },
  {
    path: 'staff/:id',
    name: 'StaffDetail',
    component: page('pages/staff/StaffDetail'),
    meta: pageMeta('직원 상세', staff),
  },
  {
    path: 'staff/:id/edit',
    name: 'StaffEdit',
    component: page('pages/staff/StaffForm'),
    meta: pageMeta('직원 수정', staff),
  },
  {
    path: 'staff-mine',
    name: 'StaffDashboard',
    component: page('pages/staff/StaffDashboard'),
    meta: { ...pageMeta('직원 홈'), requireRoles: ['staff'] },
  },
])
