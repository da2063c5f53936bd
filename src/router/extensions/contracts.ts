/*
 * Declares two separate sets of contract pages. One is the tool inside a centre, wrapped in the
 * shared extension frame; the other has absolute paths without a centre code, so it is marked
 * `accountOnly` and switches the layout off.
 */
import type { RouteRecordRaw } from 'vue-router'
import { page } from '../page'
import { pageMeta } from '../record'
import { extensionRoute, extensionHomeRoute, breadcrumbsOf } from './frame'

const list = breadcrumbsOf('employment-contracts')

/**
 * The first screen and `new` load the same component, under different route names.
 */
export const contractRoutes: RouteRecordRaw[] = [
  extensionRoute('employment-contracts', [
    extensionHomeRoute('employment-contracts', 'extensions/contracts/ContractsApp'),
    {
      path: 'new',
      name: 'EmploymentContractCreate',
      component: page('extensions/contracts/ContractsApp'),
      meta: pageMeta('계약 등록', ...list),
    },
  ]),
]

/** The employee's own contracts, from every centre of the account. */
export const myContractRoutes: RouteRecordRaw[] = [
  {
    path: '/employment-contracts',
    name: 'MyEmploymentContracts',
    component: page('extensions/contracts/MyContracts'),
    meta: { title: '내 근로계약', accountOnly: true, layout: 'none' },
  },
  {
    path: '/employment-contracts/:id',
    name: 'SignEmploymentContract',
    component: page('extensions/contracts/RecipientContract'),
    meta: { title: '근로계약 확인', accountOnly: true, layout: 'none' },
  },
]
