import type { RouteLocationRaw } from 'vue-router'
import type { BulkAction } from '@/core/tableTypes'

/** An entry of a menu. It opens a page, or runs an action once the menu has closed. */
export interface MenuTask {
  label: string
  /** Name for screen readers, if the label alone isn't clear enough. */
  'aria-label'?: string
  icon?: string
  color?: BulkAction['color']
  to?: RouteLocationRaw
  action?: () => unknown
  disabled?: boolean
  /** Heading above the entry and its neighbours of the same group. */
  group?: string
  /**
   * Runs the action within the click, not after the menu has closed. Needed for opening a window, which browsers only allow then.
   */
  isImmediate?: boolean
}

export interface ActionMenuProps {
  title: string
  /** Describes the record or page that the tasks are for. Shown on phones, and in a drop-down with `described`. */
  description?: string
  described?: boolean
  items: MenuTask[]
  /** Makes the entries larger, for everyday tasks. */
  large?: boolean
  /** End of the button at which the drop-down is aligned. Default: "end". */
  align?: 'start' | 'end'
  /** The record that the tasks belong to. When it changes, the menu closes and the chosen action doesn't run. */
  owner?: unknown
}

/** Attributes of the menu's button. */
export interface MenuTrigger {
  'aria-haspopup': 'menu'
  'aria-expanded': boolean
  onClick: (event: MouseEvent) => void
  onKeydown: (event: KeyboardEvent) => void
}
