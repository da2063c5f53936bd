import type { RouteRecordRaw } from 'vue-router'
import { memberText } from './memberText'
import { page } from './page'
import { LESSON_ROLES, pageMeta } from './record'

const lessons = { label: '수업', link: '/center/:code/lesson' }

export const lessonRoutes: RouteRecordRaw[] = [
  { path: 'lesson', name: 'LessonList', component: page('pages/lesson/LessonList'), meta: pageMeta('수업') },
  {
    path: 'lesson/create',
    name: 'LessonCreate',
    component: page('pages/lesson/LessonForm'),
    meta: { ...pageMeta('수업 등록', lessons), requireRoles: LESSON_ROLES },
  },
  {
    path: 'lesson/:id/edit',
    name: 'LessonEdit',
    component: page('pages/lesson/LessonForm'),
    meta: { ...pageMeta('수업 수정', lessons), requireRoles: LESSON_ROLES },
  },
  {
    path: 'lesson/:id/reservations',
    name: 'LessonReservations',
    component: page('pages/lesson/LessonReservations'),
    meta: { ...pageMeta('수업 예약', lessons), requireRoles: [...LESSON_ROLES, 'member'] },
  },
  {
    path: 'lesson/:id/applications',
    name: 'LessonApplications',
    component: page('pages/lesson/LessonApplications'),
    meta: { ...pageMeta('수업 신청', lessons), requireRoles: [...LESSON_ROLES, 'member'] },
  },
  {
    path: 'lesson/:id/members',
    name: 'LessonMemberList',
    component: page('pages/lesson/LessonMemberList'),
    meta: { ...pageMeta(memberText('수강 회원 목록'), lessons), requireRoles: LESSON_ROLES },
  },
  {
    path: 'lesson/:id/schedule',
    name: 'LessonMemberSchedule',
    component: page('pages/lesson/LessonMemberForm'),
    meta: { ...pageMeta(memberText('수강 회원 설정'), lessons), requireRoles: LESSON_ROLES },
  },
  {
    path: 'lesson/:id/attendance',
    name: 'LessonAttendanceList',
    component: page('pages/lesson/attendance/AttendanceList'),
    meta: { ...pageMeta('출결 내역', lessons), requireRoles: LESSON_ROLES },
  },
  {
    path: 'lesson/:id/attendance/admin',
    name: 'LessonAdminAttendance',
    component: page('pages/lesson/attendance/AttendanceCreate'),
    meta: { ...pageMeta('관리자 출석', lessons), requireRoles: LESSON_ROLES },
  },
  {
    path: 'lesson/:id/leave',
    name: 'LessonLeaveProcess',
    component: page('pages/lesson/attendance/AttendanceLeave'),
    meta: { ...pageMeta('하원 처리', lessons), requireRoles: ['admin', 'staff'] },
  },
  // Old addresses: assignments are an extension now, which opens for one lesson by `lesson_context`.
  {
    path: 'lesson/:id/assignment',
    name: 'AssignmentDashboard',
    redirect: ({ params }) => ({
      name: 'Assignments',
      params: { code: params.code },
      query: { lesson_context: params.id },
    }),
  },
  {
    path: 'lesson/:id/assignment/:assignmentId',
    name: 'AssignmentDetail',
    redirect: ({ params }) => ({
      name: 'AssignmentRecord',
      params: { code: params.code, assignmentId: params.assignmentId },
      query: { lesson_context: params.id },
    }),
  },
]
