import type { RouteRecordRaw } from 'vue-router'
import { page } from '../page'
import { titled } from '../record'
import { extensions, toolFrame } from './frame'

export const inventoryRoutes: RouteRecordRaw[] = [
  toolFrame({ path: 'inventory', toolId: 'inventory', featureName: '물품 관리' }, [
    {
      path: '',
      name: 'Inventory',
      component: page('extensions/inventory/InventoryApp'),
      meta: titled('물품 관리', extensions),
    },
  ]),
]
