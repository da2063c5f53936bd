import type { RouteRecordRaw } from 'vue-router'
import { page } from '../page'
import { titled } from '../record'
import { extensions, linkKeeping, toolFrame } from './frame'

const list = { label: '성적 관리', link: '/center/:code/extensions/grade-management' }
const memberList = { label: '성적 관리', link: linkKeeping('GradeManagement', 'member') }
const detail = { label: '시험 상세', link: '/center/:code/extensions/grade-management/:examId' }

export const gradeManagementRoutes: RouteRecordRaw[] = [
  toolFrame({ path: 'grade-management', toolId: 'grade-management', featureName: '성적 관리' }, [
    {
      path: '',
      name: 'GradeManagement',
      component: page('extensions/grade-management/GradeList'),
      meta: titled('성적 관리', extensions),
    },
    {
      path: 'new',
      name: 'GradeCreate',
      component: page('extensions/grade-management/GradeForm'),
      meta: titled('시험 등록', extensions, memberList),
    },
    {
      path: ':examId/edit',
      name: 'GradeEdit',
      component: page('extensions/grade-management/GradeForm'),
      meta: titled('시험 수정', extensions, list, detail),
    },
    {
      path: ':examId',
      name: 'GradeDetail',
      component: page('extensions/grade-management/GradeDetail'),
      meta: titled('시험 상세', extensions, memberList),
    },
  ]),
  {
    path: 'grade-results/:entryId?',
    name: 'GradeResults',
    component: page('extensions/grade-management/GuardianResults'),
    meta: {
      title: '성적 이력',
      breadcrumb: ({ params }) => [
        { label: '성적 이력', link: linkKeeping('GradeResults', 'member') },
        ...(params.entryId ? [{ label: '성적표' }] : []),
      ],
    },
  },
]
