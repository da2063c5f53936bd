import { onFirstUse } from './onFirstUse'

/** The kit's menu and popover as the first screens use them. */
export const MenuOnUse = onFirstUse('DropdownMenu', () => import('@nuxt/ui/components/DropdownMenu.vue'))
export const PopoverOnUse = onFirstUse('Popover', () => import('@nuxt/ui/components/Popover.vue'), 'dialog')

/** The tasks of a button, the ways to reach a person, and what can be done with the record of a card. */
export const ActionMenuPanel = onFirstUse('ActionMenuPanel', () => import('./ActionMenuPanel.vue'))
export const ContactActionMenu = onFirstUse('ContactActionMenu', () => import('./ContactActionMenu.vue'))
export const TableRowMenu = onFirstUse('TableRowMenu', () => import('./table/TableRowMenu.vue'))
