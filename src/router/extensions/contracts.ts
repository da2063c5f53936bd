import type { RouteRecordRaw } from 'vue-router'
import { page } from '../page'
import { titled } from '../record'
import { extensions, toolFrame } from './frame'

const list = { label: '전자 근로계약', link: '/center/:code/extensions/contracts' }

export const contractRoutes: RouteRecordRaw[] = [
  toolFrame({ path: 'contracts', toolId: 'employment-contracts', featureName: '전자 근로계약' }, [
    {
      path: '',
      name: 'EmploymentContracts',
      component: page('extensions/contracts/ContractsApp'),
      meta: titled('전자 근로계약', extensions),
    },
    {
      path: 'new',
      name: 'EmploymentContractCreate',
      component: page('extensions/contracts/ContractsApp'),
      meta: titled('계약 등록', extensions, list),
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
