import type { RouteRecordRaw } from 'vue-router'
import { frame, page } from '../page'
import { pageMeta } from '../record'
import { recordBreadcrumb, extensionRoute, extensionHomeRoute, breadcrumbsOf } from './frame'

const list = breadcrumbsOf('portfolios')
const detail = recordBreadcrumb('portfolios', '작품 상세', ':workId')

export const portfolioRoutes: RouteRecordRaw[] = [
  extensionRoute('portfolios', [
    {
      path: '',
      component: frame('extensions/portfolios/PortfolioLayout'),
      children: [
        extensionHomeRoute('portfolios', 'extensions/portfolios/PortfolioList'),
        {
          path: 'new',
          name: 'PortfolioCreate',
          component: page('extensions/portfolios/PortfolioForm'),
          meta: pageMeta('작품 등록', ...list),
        },
        {
          path: ':workId/edit',
          name: 'PortfolioEdit',
          component: page('extensions/portfolios/PortfolioForm'),
          meta: pageMeta('작품 수정', ...list, detail),
        },
        {
          path: ':workId',
          name: 'PortfolioDetail',
          component: page('extensions/portfolios/PortfolioDetail'),
          meta: pageMeta('작품 상세', ...list),
        },
      ],
    },
  ]),
  // The same pages, read only, for members and guardians.
  {
    path: 'portfolios',
    component: frame('extensions/portfolios/PortfolioLayout'),
    meta: { portfolioPublic: true, staffAccess: { key: 'portfolios', action: 'view' } },
    children: [
      {
        path: '',
        name: 'PortfolioResults',
        component: page('extensions/portfolios/PortfolioList'),
        meta: { title: '작품 모아보기' },
      },
      {
        path: ':workId',
        name: 'PortfolioResultDetail',
        component: page('extensions/portfolios/PortfolioDetail'),
        meta: pageMeta('작품 상세', { label: '작품 모아보기', link: '/center/:code/portfolios' }),
      },
    ],
  },
]
