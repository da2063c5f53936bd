import type { QuickNavigationContext, QuickNavigationInput } from '../shared/desktopBridge'
import { DEFAULT_MEMBER_TITLE, normalizeMenuLabel } from './quickNavigation'

/** The page's route, and the centre and role that the client keeps in browser storage. */
interface PageState {
  currentPath: string
  activeCenter: string
  activeRole: string
}

export const readGivenContext = (
  given: QuickNavigationInput,
  currentPath: string,
): QuickNavigationContext => ({
  centerCode: extractCenterCode(given.centerCode),
  role: extractRole(given.role),
  currentPath: normalizeRoutePath(given.currentPath || currentPath),
  memberTitle: normalizeMemberTitle(given.memberTitle),
  closedPaths: given.closedPaths ?? [],
})

/** Fills gaps in the page's own data from browser storage and the address. */
export const completeContext = (given: QuickNavigationContext, page: PageState): QuickNavigationContext => ({
  centerCode:
    given.centerCode || extractCenterCode(page.activeCenter) || getCenterCodeFromPath(page.currentPath),
  role: given.role || extractRole(page.activeRole) || roleOfStoredCenter(page.activeCenter),
  currentPath: normalizeRoutePath(given.currentPath || page.currentPath),
  memberTitle: given.memberTitle,
  closedPaths: given.closedPaths,
})

export function normalizeRoutePath(value: unknown): string {
  const path = text(value).split('?', 1)[0]!
  if (!path.startsWith('/')) return '/'
  return path.length > 1 && path.endsWith('/') ? path.slice(0, -1) : path
}

/**
 * Returns the page's route, which is in the fragment. Before the client has opened its first route, that is the document's path.
 */
export const routePathOf = ({ hash, pathname }: Pick<Location, 'hash' | 'pathname'>) =>
  normalizeRoutePath(hash.startsWith('#/') ? hash.slice(1) : pathname)

export function getCenterCodeFromPath(path: string): string {
  const segment = /^\/center\/([^/]+)/.exec(path)?.[1] ?? ''
  try {
    return decodeURIComponent(segment)
  } catch {
    return segment
  }
}

export const normalizeMemberTitle = (value: unknown) => normalizeMenuLabel(value, DEFAULT_MEMBER_TITLE)

/** Returns a centre's code from a string, a record, JSON of either, or a ref. */
export const extractCenterCode = (value: unknown) =>
  extract(value, (record) => [
    record.code,
    record.center_code,
    record.center?.code,
    record.center?.center_code,
  ])

export const extractRole = (value: unknown) =>
  extract(value, (record) => [
    record.role,
    record.active_role,
    record.membership_role,
    record.membership?.role,
  ]).toLowerCase()

type Fields = (record: any) => unknown[]

function extract(value: unknown, fields: Fields): string {
  if (typeof value === 'string') {
    const parsed = parseJson(value)
    // A code such as 1e5 parses as a number, so use the original text.
    return parsed === null || typeof parsed === 'object' || typeof parsed === 'string'
      ? extract(parsed, fields)
      : text(value)
  }
  if (typeof value !== 'object' || value === null) return text(value)
  if ('value' in value) return extract(value.value, fields)
  return fields(value).map(text).find(Boolean) ?? ''
}

/** Returns the role in the stored centre, or '' if only the centre's code was stored. */
function roleOfStoredCenter(stored: string): string {
  const center = parseJson(stored)
  return typeof center === 'object' ? extractRole(center) : ''
}

/** Returns `undefined` if the text isn't JSON. */
function parseJson(value: string): unknown {
  try {
    return JSON.parse(value)
  } catch {
    return undefined
  }
}

const text = (value: unknown) => String(value ?? '').trim()
