import type { RouteRecordRaw } from 'vue-router'
import { frame, page } from '../page'
import { titled } from '../record'
import { extensions, toolFrame } from './frame'

const list = { label: '작품·포트폴리오', link: '/center/:code/extensions/portfolios' }
const detail = { label: '작품 상세', link: '/center/:code/extensions/portfolios/:workId' }

export const portfolioRoutes: RouteRecordRaw[] = [
  toolFrame(
    {
      path: 'portfolios',
      toolId: 'portfolios',
      featureName: '작품·포트폴리오',
      startInCatalog: true,
      contextQueryKeys: ['member'],
    },
    [
      {
        path: '',
        component: frame('extensions/portfolios/PortfolioLayout'),
        children: [
          {
            path: '',
            name: 'Portfolios',
            component: page('extensions/portfolios/PortfolioList'),
            meta: titled('작품·포트폴리오', extensions),
          },
          {
            path: 'new',
            name: 'PortfolioCreate',
            component: page('extensions/portfolios/PortfolioForm'),
            meta: titled('작품 등록', extensions, list),
          },
          {
            path: ':workId/edit',
            name: 'PortfolioEdit',
            component: page('extensions/portfolios/PortfolioForm'),
            meta: titled('작품 수정', extensions, list, detail),
          },
          {
            path: ':workId',
            name: 'PortfolioDetail',
            component: page('extensions/portfolios/PortfolioDetail'),
            meta: titled('작품 상세', extensions, list),
          },
        ],
      },
    ],
  ),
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
        meta: titled('작품 상세', { label: '작품 모아보기', link: '/center/:code/portfolios' }),
      },
    ],
  },
]
