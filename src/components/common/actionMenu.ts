import type { RouteLocationRaw } from 'vue-router'
import type { BulkAction } from '@/core/tableTypes'

/** One entry of a menu: it leads somewhere, or does something once the menu has gone. */
export interface MenuTask {
  label: string
  /** Its name for those who hear the page, where the label alone says too little. */
  'aria-label'?: string
  icon?: string
  color?: BulkAction['color']
  to?: RouteLocationRaw
  action?: () => unknown
  disabled?: boolean
  /** The heading below which it stands, together with its neighbours of the same group. */
  group?: string
  /** Acts in the press itself, not once the menu has gone: browsers let nothing else open a window. */
  isImmediate?: boolean
}

export interface ActionMenuProps {
  title: string
  /** What the tasks are about; phones show it, a drop-down with `described`. */
  description?: string
  described?: boolean
  items: MenuTask[]
  /** For tasks of every day. */
  large?: boolean
  /** At which end of its button the drop-down stands; "end" when absent. */
  align?: 'start' | 'end'
  /** What the tasks belong to: when it changes, the menu closes and what was chosen is dropped. */
  owner?: unknown
}

/** For the menu's button. */
export interface MenuTrigger {
  'aria-haspopup': 'menu'
  'aria-expanded': boolean
  onClick: (event: MouseEvent) => void
  onKeydown: (event: KeyboardEvent) => void
}
