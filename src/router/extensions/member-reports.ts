import type { RouteRecordRaw } from 'vue-router'
import { memberText } from '../memberText'
import { page } from '../page'
import { titled } from '../record'
import { extensions, linkKeeping, toolFrame } from './frame'

const list = { label: memberText('회원 리포트'), link: '/center/:code/extensions/member-reports' }

export const memberReportRoutes: RouteRecordRaw[] = [
  toolFrame(
    {
      path: 'member-reports',
      toolId: 'member-reports',
      featureName: '회원 리포트',
      contextQueryKeys: ['member'],
    },
    [
      {
        path: '',
        name: 'MemberReports',
        component: page('extensions/member-reports/ReportList'),
        meta: titled(memberText('회원 리포트'), extensions),
      },
      {
        path: 'new',
        name: 'MemberReportCreate',
        component: page('extensions/member-reports/ReportForm'),
        meta: titled('리포트 등록', extensions, list),
      },
      {
        path: ':batchId',
        name: 'MemberReportDetail',
        component: page('extensions/member-reports/ReportDetail'),
        meta: titled('리포트 작성', extensions, list),
      },
    ],
  ),
  {
    path: 'member-reports/:entryId?',
    name: 'MemberReportResults',
    component: page('extensions/member-reports/GuardianResults'),
    meta: {
      title: '리포트 이력',
      breadcrumb: ({ params }) => [
        { label: '리포트 이력', link: linkKeeping('MemberReportResults', 'member') },
        ...(params.entryId ? [{ label: '상세' }] : []),
      ],
    },
  },
]
