/*
 * Declares the report tool inside the shared extension frame, and beside it a page with the report
 * history, which the frame's roles and checks do not cover. In the tool an address names a batch,
 * in the history an entry.
 */
import type { RouteRecordRaw } from 'vue-router'
import { page } from '../page'
import { pageMeta } from '../record'
import { linkWithQuery, extensionRoute, extensionHomeRoute, breadcrumbsOf } from './frame'

const list = breadcrumbsOf('member-reports')

export const memberReportRoutes: RouteRecordRaw[] = [
  extensionRoute('member-reports', [
    extensionHomeRoute('member-reports', 'extensions/member-reports/ReportList'),
    {
      path: 'new',
      name: 'MemberReportCreate',
      component: page('extensions/member-reports/ReportForm'),
      meta: pageMeta('리포트 등록', ...list),
    },
    {
      path: ':batchId',
      name: 'MemberReportDetail',
      component: page('extensions/member-reports/ReportDetail'),
      meta: pageMeta('리포트 작성', ...list),
    },
  ]),
  {
    path: 'member-reports/:entryId?',
    name: 'MemberReportResults',
    component: page('extensions/member-reports/GuardianResults'),
    meta: {
      title: '리포트 이력',
      // With an `entryId` the history link is followed by a detail crumb. The link keeps `member`,
      // so it returns to the same member's history.
      breadcrumb: ({ params }) => [
        { label: '리포트 이력', link: linkWithQuery('MemberReportResults', 'member') },
        ...(params.entryId ? [{ label: '상세' }] : []),
      ],
    },
  },
]
