/*
 * Declares the exam tool inside the shared extension frame, and the attempt pages beside it,
 * outside the frame's roles and checks. Creating, editing and viewing an exam all load `ExamPage`;
 * the `view` prop tells it whether to show the form or the detail.
 */
import type { RouteRecordRaw } from 'vue-router'
import { page } from '../page'
import { pageMeta } from '../record'
import { recordBreadcrumb, extensionRoute, extensionHomeRoute, breadcrumbsOf } from './frame'

const list = breadcrumbsOf('exam-builder')
/**
 * Unlike `list`, this one links through a function that copies `member` from the current query, so
 * the detail page leads back to the list of the same member.
 */
const memberList = breadcrumbsOf('exam-builder', 'member')
/**
 * Leads from the edit page back to the exam's own page.
 */
const detail = recordBreadcrumb('exam-builder', '시험 상세', ':examId')

export const examBuilderRoutes: RouteRecordRaw[] = [
  extensionRoute('exam-builder', [
    extensionHomeRoute('exam-builder', 'extensions/exam-builder/ExamList'),
    {
      path: 'new',
      name: 'ExamBuilderCreate',
      component: page('extensions/exam-builder/ExamPage'),
      props: { view: 'form' },
      meta: pageMeta('시험 등록', ...list),
    },
    {
      path: ':examId/edit',
      name: 'ExamBuilderEdit',
      component: page('extensions/exam-builder/ExamPage'),
      props: { view: 'form' },
      meta: pageMeta('시험 수정', ...list, detail),
    },
    {
      path: ':examId',
      name: 'ExamBuilderDetail',
      component: page('extensions/exam-builder/ExamPage'),
      props: { view: 'detail' },
      meta: pageMeta('시험 상세', ...memberList),
    },
  ]),
  {
    path: 'exam-attempts',
    name: 'ExamAttempts',
    component: page('extensions/exam-builder/AttemptList'),
    meta: pageMeta('나의 시험'),
  },
  {
    path: 'exam-attempts/:participantId',
    name: 'ExamAttempt',
    component: page('extensions/exam-builder/AttemptPage'),
    meta: pageMeta('시험 응시·결과', { label: '나의 시험', link: '/center/:code/exam-attempts' }),
  },
]
