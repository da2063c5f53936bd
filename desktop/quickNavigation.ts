import type { BrowserWindow, MenuItemConstructorOptions, WebContents } from 'electron'
import type { QuickNavigationContext } from '../shared/desktopBridge'
import { getQuickRoutes, type QuickRoute } from '../shared/quickRoutes'

export const DEFAULT_MEMBER_TITLE = '회원'
export const NOTHING_GIVEN: QuickNavigationContext = {
  centerCode: '',
  role: '',
  currentPath: '',
  memberTitle: DEFAULT_MEMBER_TITLE,
  closedPaths: [],
}

/** The latest context that each page has sent, by page id. */
const contexts = new Map<number, QuickNavigationContext>()

export function setQuickNavigationContext(
  page: WebContents,
  given: Partial<QuickNavigationContext> | undefined,
) {
  if (page.isDestroyed()) return
  contexts.set(page.id, {
    role: normalizeRole(given?.role),
    centerCode: normalizeCenterCode(given?.centerCode),
    currentPath: normalizeRoutePath(given?.currentPath),
    memberTitle: normalizeMenuLabel(given?.memberTitle, DEFAULT_MEMBER_TITLE),
    closedPaths: [given?.closedPaths ?? []].flat().map(normalizeRoutePath),
  })
}

export function getQuickNavigationContext({ webContents: page }: BrowserWindow): QuickNavigationContext {
  return (page.isDestroyed() ? undefined : contexts.get(page.id)) ?? NOTHING_GIVEN
}

/** Tells whether somebody is signed in and the screens are visible, not covered by a kiosk or an ended session. */
export const hasOpenScreens = ({ id }: WebContents) => !['', 'locked'].includes(contexts.get(id)?.role ?? '')

export const forgetQuickNavigationContext = (pageId: number) => contexts.delete(pageId)

const text = (value: unknown) => String(value ?? '').trim()

export const normalizeRole = (value: unknown) => text(value).toLowerCase()

export const normalizeCenterCode = (value: unknown) =>
  text(value)
    .replace(/[^\w-]/g, '')
    .slice(0, 100)

/** Returns a route path without query and fragment, or '' if the value isn't a path. */
export function normalizeRoutePath(value: unknown): string {
  const path = text(value).split(/[?#]/, 1)[0]!
  if (!path.startsWith('/') || path.length > 500) return ''
  return path.length > 1 && path.endsWith('/') ? path.slice(0, -1) : path
}

/** Returns a menu label on one line, cut after 30 characters. */
export const normalizeMenuLabel = (value: unknown, fallback: string) =>
  text(value).replace(/\s+/g, ' ').slice(0, 30) || fallback

/** The menu entry "빠른 이동": the screens of the user's role, and always the change of centre. */
export function buildQuickNavigationMenu(window: BrowserWindow): MenuItemConstructorOptions {
  const { role, centerCode, currentPath, memberTitle, closedPaths } = getQuickNavigationContext(window)
  const screens = centerCode
    ? createRouteSubmenu(
        window,
        currentPath,
        withoutClosed(getQuickRoutes(role, centerCode, memberTitle), closedPaths),
      )
    : []
  if (screens.length) screens.push({ type: 'separator' })
  return {
    label: '빠른 이동',
    submenu: [...screens, createRouteMenuItem(window, '센터 변경', '/select-center', currentPath)],
  }
}

const withoutClosed = (routes: QuickRoute[], closed: string[]): QuickRoute[] =>
  routes.flatMap((route) => {
    if (!('children' in route)) return closed.includes(route.path) ? [] : route
    const children = withoutClosed(route.children, closed)
    return children.length ? { ...route, children } : []
  })

export const createRouteSubmenu = (
  window: BrowserWindow,
  currentPath: string,
  routes: QuickRoute[],
): MenuItemConstructorOptions[] =>
  routes.map((route) =>
    'children' in route
      ? { label: route.label, submenu: createRouteSubmenu(window, currentPath, route.children) }
      : createRouteMenuItem(window, route.label, route.path, currentPath),
  )

/** Returns the menu item for a screen. The current screen is marked and can't be chosen. */
export function createRouteMenuItem(
  window: BrowserWindow,
  label: string,
  routePath: string,
  currentPath: string,
): MenuItemConstructorOptions {
  const path = normalizeRoutePath(routePath)
  const isCurrent = path === currentPath
  return {
    label: isCurrent ? `${label} (현재)` : label,
    enabled: !isCurrent,
    click: () => sendRouteNavigation(window, path),
  }
}

export function sendRouteNavigation({ webContents: page }: BrowserWindow, routePath: string) {
  const path = normalizeRoutePath(routePath)
  if (path && !page.isDestroyed()) page.send('app:navigate-route', path)
}
