import type { RouteLocationRaw } from 'vue-router'

/** One entry of a menu: it leads somewhere, or does something once the menu has gone. */
export interface MenuTask {
  label: string
  icon: string
  color?: 'error'
  to?: RouteLocationRaw
  action?: () => unknown
  disabled?: boolean
}

/** For the menu's button. */
export interface MenuTrigger {
  'aria-haspopup': 'menu'
  'aria-expanded': boolean
  onClick: (event: MouseEvent) => void
  onKeydown: (event: KeyboardEvent) => void
}
