/*
 * Declares the grades tool inside the shared extension frame, and beside it a results page that
 * the frame's roles and checks do not cover. Creating and editing share one form component.
 */
import type { RouteRecordRaw } from 'vue-router'
import { page } from '../page'
import { pageMeta } from '../record'
import { linkWithQuery, recordBreadcrumb, extensionRoute, extensionHomeRoute, breadcrumbsOf } from './frame'

const list = breadcrumbsOf('grade-management')
/**
 * Links to the list with the current `member` kept, for the pages for a new exam and for its
 * detail. The edit page uses the plain `list` and then the exam itself.
 */
const memberList = breadcrumbsOf('grade-management', 'member')
const detail = recordBreadcrumb('grade-management', '시험 상세', ':examId')

export const gradeManagementRoutes: RouteRecordRaw[] = [
  extensionRoute('grade-management', [
    extensionHomeRoute('grade-management', 'extensions/grade-management/GradeList'),
    {
      path: 'new',
      name: 'GradeCreate',
      component: page('extensions/grade-management/GradeForm'),
      meta: pageMeta('시험 등록', ...memberList),
    },
    {
      path: ':examId/edit',
      name: 'GradeEdit',
      component: page('extensions/grade-management/GradeForm'),
      meta: pageMeta('시험 수정', ...list, detail),
    },
    {
      path: ':examId',
      name: 'GradeDetail',
      component: page('extensions/grade-management/GradeDetail'),
      meta: pageMeta('시험 상세', ...memberList),
    },
  ]),
  {
    path: 'grade-results/:entryId?',
    name: 'GradeResults',
    component: page('extensions/grade-management/GuardianResults'),
    meta: {
      title: '성적 이력',
      // `grade-results/4?member=3` gives a link back to the results of member 3 and a crumb for
      // the report; without an entry the second crumb is left out.
      breadcrumb: ({ params }) => [
        { label: '성적 이력', link: linkWithQuery('GradeResults', 'member') },
        ...(params.entryId ? [{ label: '성적표' }] : []),
      ],
    },
  },
]
