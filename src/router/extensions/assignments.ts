import type { RouteRecordRaw } from 'vue-router'
import { page } from '../page'
import { titled } from '../record'
import { extensions, toolFrame } from './frame'

const list = { label: '과제 관리', link: '/center/:code/extensions/assignments' }
const detail = { label: '과제 상세', link: '/center/:code/extensions/assignments/:assignmentId' }

export const assignmentRoutes: RouteRecordRaw[] = [
  toolFrame({ path: 'assignments', toolId: 'assignments', featureName: '과제 관리' }, [
    {
      path: '',
      name: 'Assignments',
      component: page('extensions/assignments/AssignmentList'),
      meta: titled('과제 관리', extensions),
    },
    {
      path: 'new',
      name: 'AssignmentCreate',
      component: page('extensions/assignments/AssignmentForm'),
      meta: titled('과제 등록', extensions, list),
    },
    {
      path: ':assignmentId/edit',
      name: 'AssignmentEdit',
      component: page('extensions/assignments/AssignmentForm'),
      meta: titled('과제 수정', extensions, list, detail),
    },
    {
      path: ':assignmentId',
      name: 'AssignmentRecord',
      component: page('extensions/assignments/AssignmentDetail'),
      meta: titled('과제 상세', extensions, list),
    },
  ]),
]
