/*
 * Declares the evaluation tool inside the shared extension frame, and beside it a results page.
 * That page stands outside the frame, so the frame's roles and its check of the tool do not apply
 * to it.
 */
import type { RouteRecordRaw } from 'vue-router'
import { page } from '../page'
import { pageMeta } from '../record'
import { linkWithQuery, extensionRoute, extensionHomeRoute, breadcrumbsOf } from './frame'

const list = breadcrumbsOf('evaluation-sheets')

export const evaluationSheetRoutes: RouteRecordRaw[] = [
  extensionRoute('evaluation-sheets', [
    extensionHomeRoute('evaluation-sheets', 'extensions/evaluation-sheets/EvaluationList'),
    {
      path: 'new',
      name: 'EvaluationForm',
      component: page('extensions/evaluation-sheets/EvaluationForm'),
      meta: pageMeta('평가 등록', ...list),
    },
    {
      path: ':evaluationId',
      name: 'EvaluationDetail',
      component: page('extensions/evaluation-sheets/EvaluationDetail'),
      meta: pageMeta('평가 상세', ...list),
    },
  ]),
  {
    path: 'evaluation-results/:entryId?',
    name: 'EvaluationResults',
    component: page('extensions/evaluation-sheets/GuardianResults'),
    meta: {
      title: '평가 결과',
      // Computed from the current route: `evaluation-results/8?member=3` gives two crumbs, the
      // first leading back with `member=3`, while the address without an entry gives one.
      breadcrumb: ({ params }) => [
        { label: '평가 결과', link: linkWithQuery('EvaluationResults', 'member') },
        ...(params.entryId ? [{ label: '결과 상세' }] : []),
      ],
    },
  },
]
