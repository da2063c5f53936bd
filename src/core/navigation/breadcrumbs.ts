import type { RouteLocationNormalizedLoaded, RouteLocationRaw } from 'vue-router'
import { routeTitleText, type Breadcrumb, type BreadcrumbItem } from './routeRules'

type Route = RouteLocationNormalizedLoaded

export interface TrailItem {
  label: string
  icon?: string
  /** `undefined` for a step without a page of its own. */
  to?: RouteLocationRaw
}

/** Returns the steps from the menu to the current page, which comes last. */
export function breadcrumbTrail(route: Route, breadcrumb?: Breadcrumb): TrailItem[] {
  const asked = breadcrumb ?? route.meta.breadcrumb
  const items = typeof asked === 'function' ? asked(route) : asked
  return (Array.isArray(items) ? items : ownItems(route)).map((item) => ({
    label: typeof item.label === 'function' ? item.label(route) : item.label,
    icon: item.icon,
    to: breadcrumbLink(item, route),
  }))
}

function ownItems(route: Route): BreadcrumbItem[] {
  const { breadcrumb, title } = route.meta
  if (Array.isArray(breadcrumb)) return breadcrumb
  const label = typeof title === 'function' ? title(route) : routeTitleText(title)
  return label ? [{ label }] : []
}

export function breadcrumbLink({ link, to }: BreadcrumbItem, route: Route): RouteLocationRaw | undefined {
  const target = typeof link === 'function' ? link(route) : (link ?? to)
  return typeof target === 'string' ? fillParameters(target, route) : target
}

/** Leaves a placeholder as written if the route has no such parameter. */
function fillParameters(path: string, { params }: Route) {
  return path.replace(/:(\w+)/g, (written, name: string) => {
    const value = params[name]
    return value ? encodeURIComponent(String(value)) : written
  })
}
