import type { RouteRecordRaw } from 'vue-router'
import { resolveActiveRole } from '@/core/center/activeCenter'
import { DASHBOARD_ROLES } from '@/core/session/roles'
import { memberText } from './memberText'
import { page } from './page'
import { forStaff, pageMeta } from './record'

const members = { label: memberText('회원'), link: '/center/:code/member' }
const mine = { label: '내 정보', link: '/center/:code/mine' }

export const memberRoutes: RouteRecordRaw[] = [
  ...forStaff([
    {
      path: 'member',
      name: 'MemberList',
      component: page('pages/member/MemberList'),
      meta: pageMeta(memberText('회원')),
    },
    {
      path: 'member/create',
      name: 'MemberCreate',
      component: page('pages/member/MemberForm'),
      meta: pageMeta(memberText('회원 등록'), members),
    },
    {
      path: 'member/:id/edit',
      name: 'MemberEdit',
      component: page('pages/member/MemberForm'),
      meta: pageMeta(memberText('회원 수정'), members),
    },
    {
      path: 'prospect',
      name: 'ProspectList',
      component: page('pages/member/prospect/ProspectList'),
      meta: pageMeta(memberText('예비 회원'), members),
    },
  ]),
  {
    path: 'member/:id',
    name: 'MemberDetail',
    component: page('pages/member/MemberDetail'),
    meta: {
      title: memberText('회원 상세'),
      breadcrumb: () => [
        resolveActiveRole() === 'member' ? mine : members,
        { label: memberText('회원 상세') },
      ],
      requireRoles: [...DASHBOARD_ROLES, 'member'],
      ownMembers: true,
    },
  },
  {
    path: 'mine',
    name: 'MemberDashboard',
    component: page('pages/member/mine/MemberDashboard'),
    meta: { ...pageMeta('내 정보'), requireRoles: ['member'] },
  },
  {
    path: 'mine/attendance',
    name: 'MemberMineAttendance',
    component: page('pages/member/mine/MemberAttendance'),
    meta: { ...pageMeta('내 출석', mine), requireRoles: ['member'] },
  },
  {
    path: 'mine/lessons',
    name: 'MemberMineLessons',
    component: page('pages/member/mine/MemberLessons'),
    meta: { ...pageMeta('내 수업', mine), requireRoles: ['member'] },
  },
  {
    path: 'lesson/my/assignments',
    name: 'MyAssignmentList',
    redirect: (to) => ({ name: 'MemberMineLessons', params: { code: to.params.code } }),
  },
]
