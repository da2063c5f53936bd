import { panelOnDemand } from './panelOnDemand'

/** Nuxt UI's menu and popover. Their code loads after the page, so use these in components that are part of many pages. */
export const MenuOnUse = panelOnDemand('DropdownMenu', () => import('@nuxt/ui/components/DropdownMenu.vue'))
export const PopoverOnUse = panelOnDemand(
  'Popover',
  () => import('@nuxt/ui/components/Popover.vue'),
  'dialog',
)

/** The menus of `ActionMenu`, of `ContactActionDropdown` and of a card in a list. */
export const ActionMenuPanel = panelOnDemand('ActionMenuPanel', () => import('./ActionMenuPanel.vue'))
export const ContactActionMenu = panelOnDemand('ContactActionMenu', () => import('./ContactActionMenu.vue'))
export const TableRowMenu = panelOnDemand('TableRowMenu', () => import('./table/TableRowMenu.vue'))
