import type { RouteRecordRaw } from 'vue-router'
import { page } from '../page'
import { titled } from '../record'
import { extensions, linkKeeping, toolFrame } from './frame'

const list = { label: '승급심사', link: '/center/:code/extensions/rank-exams' }

export const rankExamRoutes: RouteRecordRaw[] = [
  toolFrame({ path: 'rank-exams', toolId: 'rank-exam', featureName: '승급심사' }, [
    {
      path: '',
      name: 'RankExams',
      component: page('extensions/rank-exams/RankExamsApp'),
      meta: titled('승급심사', extensions),
    },
    {
      path: ':examId',
      name: 'RankExamDetail',
      component: page('extensions/rank-exams/RankExamsApp'),
      meta: titled('심사 진행', extensions, list),
    },
  ]),
  {
    path: 'exam-results/:entryId?',
    name: 'RankExamResults',
    component: page('extensions/rank-exams/GuardianResults'),
    meta: {
      title: '심사 결과',
      breadcrumb: ({ params }) => [
        { label: '심사 결과', link: linkKeeping('RankExamResults', 'member', 'page') },
        { label: params.entryId ? '결과 상세' : '목록' },
      ],
    },
  },
]
