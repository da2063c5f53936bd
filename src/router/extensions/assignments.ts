/*
 * Places the list, form and record pages of assignments inside the shared extension frame. The
 * child paths are relative to the frame's path, and both form routes load the same component.
 */
import type { RouteRecordRaw } from 'vue-router'
import { page } from '../page'
import { pageMeta } from '../record'
import { recordBreadcrumb, extensionRoute, extensionHomeRoute, breadcrumbsOf } from './frame'

const list = breadcrumbsOf('assignments')
/**
 * Used by the edit page alone, which lies one level below the record: list, then record, then
 * edit.
 */
const detail = recordBreadcrumb('assignments', '과제 상세', ':assignmentId')

export const assignmentRoutes: RouteRecordRaw[] = [
  extensionRoute('assignments', [
    extensionHomeRoute('assignments', 'extensions/assignments/AssignmentList'),
    {
      path: 'new',
      name: 'AssignmentCreate',
      component: page('extensions/assignments/AssignmentForm'),
      meta: pageMeta('과제 등록', ...list),
    },
    {
      path: ':assignmentId/edit',
      name: 'AssignmentEdit',
      component: page('extensions/assignments/AssignmentForm'),
      meta: pageMeta('과제 수정', ...list, detail),
    },
    {
      path: ':assignmentId',
      name: 'AssignmentRecord',
      component: page('extensions/assignments/AssignmentDetail'),
      meta: pageMeta('과제 상세', ...list),
    },
  ]),
]
