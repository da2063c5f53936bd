import type { RouteRecordRaw } from 'vue-router'
import { page } from './page'
import { LESSON_ROLES, pageMeta } from './record'

const schedule = { label: '일정', link: '/center/:code/schedule' }

export const scheduleRoutes: RouteRecordRaw[] = [
  {
    path: 'schedule',
    name: 'ScheduleCalendar',
    component: page('pages/schedule/ScheduleCalendar'),
    meta: pageMeta('일정'),
  },
  {
    path: 'schedule/new',
    name: 'ScheduleCreate',
    component: page('pages/schedule/ScheduleForm'),
    meta: { ...pageMeta('일정 등록', schedule), requireRoles: LESSON_ROLES },
  },
  {
    path: 'schedule/:id/edit',
    name: 'ScheduleEdit',
    component: page('pages/schedule/ScheduleForm'),
    meta: { ...pageMeta('일정 수정', schedule), requireRoles: LESSON_ROLES },
  },
  {
    path: 'calendar',
    redirect: ({ params }) => ({ name: 'ScheduleCalendar', params: { code: params.code } }),
  },
]
