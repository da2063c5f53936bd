import type { RouteRecordRaw } from 'vue-router'
import { page } from '../page'
import { titled } from '../record'
import { extensions, linkKeeping, toolFrame } from './frame'

const list = { label: '평가표', link: '/center/:code/extensions/evaluation-sheets' }

export const evaluationSheetRoutes: RouteRecordRaw[] = [
  toolFrame(
    {
      path: 'evaluation-sheets',
      toolId: 'evaluation-sheets',
      featureName: '평가표',
      contextQueryKeys: ['member'],
    },
    [
      {
        path: '',
        name: 'EvaluationSheets',
        component: page('extensions/evaluation-sheets/EvaluationList'),
        meta: titled('평가표', extensions),
      },
      {
        path: 'new',
        name: 'EvaluationForm',
        component: page('extensions/evaluation-sheets/EvaluationForm'),
        meta: titled('평가 등록', extensions, list),
      },
      {
        path: ':evaluationId',
        name: 'EvaluationDetail',
        component: page('extensions/evaluation-sheets/EvaluationDetail'),
        meta: titled('평가 상세', extensions, list),
      },
    ],
  ),
  {
    path: 'evaluation-results/:entryId?',
    name: 'EvaluationResults',
    component: page('extensions/evaluation-sheets/GuardianResults'),
    meta: {
      title: '평가 결과',
      breadcrumb: ({ params }) => [
        { label: '평가 결과', link: linkKeeping('EvaluationResults', 'member') },
        ...(params.entryId ? [{ label: '결과 상세' }] : []),
      ],
    },
  },
]
