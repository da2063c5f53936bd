import type { RouteRecordRaw } from 'vue-router'
import { page } from '../page'
import { pageMeta } from '../record'
import { linkWithQuery, extensionRoute, extensionHomeRoute, breadcrumbsOf } from './frame'

const list = breadcrumbsOf('rank-exam')

export const rankExamRoutes: RouteRecordRaw[] = [
  extensionRoute('rank-exam', [
    extensionHomeRoute('rank-exam', 'extensions/rank-exams/RankExamsApp'),
    {
      path: ':examId',
      name: 'RankExamDetail',
      component: page('extensions/rank-exams/RankExamsApp'),
      meta: pageMeta('심사 진행', ...list),
    },
  ]),
  {
    path: 'exam-results/:entryId?',
    name: 'RankExamResults',
    component: page('extensions/rank-exams/GuardianResults'),
    meta: {
      title: '심사 결과',
      breadcrumb: ({ params }) => [
        { label: '심사 결과', link: linkWithQuery('RankExamResults', 'member', 'page') },
        { label: params.entryId ? '결과 상세' : '목록' },
      ],
    },
  },
]
