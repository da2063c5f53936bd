/*
 * Declares the inventory tool as a single screen inside the shared extension frame.
 */
import type { RouteRecordRaw } from 'vue-router'
import { extensionRoute, extensionHomeRoute } from './frame'

export const inventoryRoutes: RouteRecordRaw[] = [
  extensionRoute('inventory', [extensionHomeRoute('inventory', 'extensions/inventory/InventoryApp')]),
]
