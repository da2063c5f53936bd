import type {
  LocationQuery,
  RouteLocationNormalizedLoaded,
  RouteLocationRaw,
  RouteMeta,
  RouteRecordName,
} from 'vue-router'
import { extractInviteSlug } from './navigation'
import { DASHBOARD_ROLES, MEMBER_ROLES, normalizeRole } from '../session/roles'

/** A text that may depend on the route, such as one with the centre's own word for its members. */
export type RouteText = string | ((route: RouteLocationNormalizedLoaded) => string)

export interface BreadcrumbItem {
  label: RouteText
  /** An address with the route's parameter placeholders ("/center/:code/lesson"), or a location. */
  link?: RouteLocationRaw | ((route: RouteLocationNormalizedLoaded) => RouteLocationRaw)
  to?: RouteLocationRaw
  icon?: string
}
export type Breadcrumb = BreadcrumbItem[] | ((route: RouteLocationNormalizedLoaded) => BreadcrumbItem[])

/** Permission that a route needs of an employee; exactly one kind applies. */
export interface StaffAccessRule {
  /** Every employee may open it. */
  public?: boolean
  key?: string
  /** Defaults to "view". */
  action?: string
  /** Also needs "manage" on the same key. */
  manage?: boolean
  /** Needs "view" on at least one of these keys. */
  anyView?: string[]
  /** Needs any permission in at least one extension. */
  extensions?: boolean
  /** For administrators only. */
  admin?: boolean
  denied?: boolean
}

interface Place {
  path: string
  hash?: string
  query: LocationQuery
}

const PUBLIC_PATHS = ['/login', '/signup', '/forgot-password', '/reset-password', '/terms', '/privacy']

/** Whether a route opens without signing in. */
export const isPublicRoute = (route: { path: string; name?: RouteRecordName | null; meta: RouteMeta }) =>
  route.meta.public === true ||
  route.name === 'LessonUserAttendance' ||
  PUBLIC_PATHS.some((path) => route.path.startsWith(path))

/** Scoreboard and timer: they stay open for their audience when a session ends. */
const RUNNING_ON = ['CenterMatchScoreboard', 'CenterUtilityTimer']

/** Whether a screen stays open when the server or another person ends its session. */
export const outlivesSession = (route: Parameters<typeof isPublicRoute>[0]) =>
  isPublicRoute(route) || RUNNING_ON.includes(String(route.name))

const GUEST_PAGES = ['PublicDocumentForm', 'LessonUserAttendance', 'AttendanceLock']

/**
 * Whether the page is used by others than the signed-in account, such as members at a kiosk. The account's shortcuts and notices
 * are off there.
 */
export const isForGuests = ({ name, query }: { name?: RouteRecordName | null; query: LocationQuery }) =>
  GUEST_PAGES.includes(String(name)) || (String(name).endsWith('MatchScoreboard') && !!query.display)

/** Whether only a help article was opened or closed over the page. Code that watches navigations ignores this. */
export const isHelpOnlyChange = (to: Place, from: Place) =>
  JSON.stringify(to.query.help) !== JSON.stringify(from.query.help) &&
  routeKeyWithoutHelp(to) === routeKeyWithoutHelp(from)

/** Returns a text that identifies the page, whichever help article lies over it. */
export function routeKeyWithoutHelp({ path, hash, query }: Place): string {
  const entries = Object.entries(query).filter(([name]) => name !== 'help')
  return JSON.stringify([path, hash || '', entries.sort(([a], [b]) => (a < b ? -1 : 1))])
}

export function resolveRoleHome(role: unknown, center: string | undefined): RouteLocationRaw {
  const name = MEMBER_ROLES.includes(normalizeRole(role))
    ? 'MemberDashboard'
    : DASHBOARD_ROLES.includes(normalizeRole(role)) && 'Dashboard'
  return center && name ? { name, params: { code: center } } : '/select-center'
}

/**
 * Returns the address to open after signing in: an invite first, then the requested address, else the
 * centre selection.
 */
export function resolvePostLoginTarget(query: LocationQuery): string {
  const next = safeNextPath(query.next)
  const invite = query.invite ?? query.slug
  const slug = typeof invite === 'string' ? invite : extractInviteSlug(next)
  return slug ? `/select-center?invite=${encodeURIComponent(slug)}` : next || '/select-center?auto=true'
}

/** Returns the invite to open after the account pages; empty without one. */
export const waitingInvite = (query: LocationQuery) => extractInviteSlug(resolvePostLoginTarget(query))

const ORIGIN = 'https://client.invalid'

/** Returns `next` if it is an address of the client itself and no sign-in page; otherwise an empty text. */
export function safeNextPath(next: unknown): string {
  // oxlint-disable-next-line no-control-regex
  if (typeof next !== 'string' || !/^\/(?!\/)[^\\\u0000-\u001f]*$/.test(next)) return ''
  try {
    const { origin, pathname, search, hash } = new URL(next, ORIGIN)
    const accountPage = /^\/(login|signup)(\/|$)/.test(pathname)
    return origin === ORIGIN && !accountPage && !pathname.startsWith('//') ? pathname + search + hash : ''
  } catch {
    return ''
  }
}

/** Returns a title as text: functions are called and refs unwrapped. */
export function routeTitleText(title: unknown): string {
  let text = title
  for (let level = 0; level < 10; level++) {
    if (typeof text === 'function') text = text()
    else if (typeof text === 'object' && text && 'value' in text) text = text.value
    else break
  }
  return text == null ? '' : String(text)
}
