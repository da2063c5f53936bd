import type { RouteRecordRaw } from 'vue-router'
import { toolFrame, toolStart } from './frame'

export const inventoryRoutes: RouteRecordRaw[] = [
  toolFrame('inventory', [toolStart('inventory', 'extensions/inventory/InventoryApp')]),
]
