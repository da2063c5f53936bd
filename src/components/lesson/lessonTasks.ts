import type { RouteLocationRaw } from 'vue-router'

/** One entry of a lesson's menu: it leads somewhere, or does something once the menu has gone. */
export interface LessonTask {
  label: string
  icon: string
  color?: 'error'
  to?: RouteLocationRaw
  action?: () => unknown
  disabled?: boolean
}
