import type { RouteLocationNormalized, RouteLocationRaw } from 'vue-router'
import { windowStorage } from '@/utils/storedText'
import { authSession } from '../session/authSession'

/**
 * Prefix of the storage keys under which the centre of each order is kept: the order's public address then
 * leads back into that centre.
 */
const KEY = 'orvena_shop_center_'

export function rememberShopCenter(id: string | number | undefined, code: string | undefined) {
  if (!id || !code) return
  try {
    localStorage.setItem(KEY + id, code)
  } catch {
    // If the storage doesn't work, the order opens in the public shop instead of the centre's.
  }
}

/** Reads a stored centre: a bare code, or a record of the centre as JSON. */
export function readStoredCenterCode(value: string | null): string {
  if (!value) return ''
  let code: unknown = value
  try {
    const stored: unknown = JSON.parse(value)
    if (typeof stored === 'string') code = stored
    else if (typeof stored === 'object') code = centerCodeOf(stored)
  } catch {
    // The value isn't JSON, so it is the code itself.
  }
  return typeof code === 'string' && /^[\w-]{1,100}$/.test(code) ? code : ''
}

const centerCodeOf = (center: { code?: unknown; center_code?: unknown } | null) =>
  center?.code || center?.center_code

/**
 * Returns the centre's own shop page for a signed-in visitor of the public shop; `undefined` if no centre
 * is known.
 */
export function shopCenterRedirect(
  route: Pick<RouteLocationNormalized, 'path' | 'query' | 'hash'>,
): RouteLocationRaw | undefined {
  if (!/^\/shop(\/|$)/.test(route.path) || !authSession.getAccess()) return undefined
  const code = shopCenterOf(route.path)
  if (!code) return undefined
  const path = `/center/${encodeURIComponent(code)}${route.path.replace(/\/$/, '')}`
  return { path, query: route.query, hash: route.hash, replace: true }
}

function shopCenterOf(path: string): string {
  const [, order] = /^\/shop\/(?:checkout|orders)\/([^/]+)\/?$/.exec(path) ?? []
  try {
    return (
      (order && readStoredCenterCode(localStorage.getItem(KEY + decodeURIComponent(order)))) ||
      readStoredCenterCode(windowStorage.getItem('active_center'))
    )
  } catch {
    return ''
  }
}
