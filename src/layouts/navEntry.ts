export interface NavEntry {
  key: string
  label: string
  icon: string
  to: string
  /** Marked as current only at exactly this address. */
  exact?: boolean
}
interface CurrentRoute {
  path: string
  meta: { accountOnly?: boolean }
}

/** Paths elsewhere in the centre that belong to an entry, by the entry's path. */
const RELATED: Record<string, string[]> = {
  member: ['prospect'],
  'notification/reservations': ['notification/send'],
  'transport/plans': ['transport/vehicles', 'transport/today'],
}

export function isNavEntryActive(route: CurrentRoute, entry: NavEntry | string): boolean {
  const current = normalize(route.path)
  const target = normalize(typeof entry === 'string' ? entry : entry.to)
  if (!current || !target) return false
  if (typeof entry !== 'string' && entry.exact) return current === target
  if (isAtOrBelow(current, target)) return true
  const [, center, rest = ''] = /^(\/center\/[^/]+)\/(.+)$/.exec(target) ?? []
  if (rest === 'notification/reservations' && route.meta.accountOnly) return false
  return (RELATED[rest] ?? []).some((path) => isAtOrBelow(current, `${center}/${path}`))
}

const isAtOrBelow = (path: string, top: string) => path === top || path.startsWith(`${top}/`)
const normalize = (path: unknown) => (typeof path === 'string' && path ? path.replace(/\/+$/, '') || '/' : '')
