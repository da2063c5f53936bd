import { onFirstUse } from './onFirstUse'

/** Nuxt UI's menu and popover. Their code loads after the page, so use these in components that are part of many pages. */
export const MenuOnUse = onFirstUse('DropdownMenu', () => import('@nuxt/ui/components/DropdownMenu.vue'))
export const PopoverOnUse = onFirstUse('Popover', () => import('@nuxt/ui/components/Popover.vue'), 'dialog')

/** The menus of `ActionMenu`, of `ContactActionDropdown` and of a card in a list. */
export const ActionMenuPanel = onFirstUse('ActionMenuPanel', () => import('./ActionMenuPanel.vue'))
export const ContactActionMenu = onFirstUse('ContactActionMenu', () => import('./ContactActionMenu.vue'))
export const TableRowMenu = onFirstUse('TableRowMenu', () => import('./table/TableRowMenu.vue'))
