import type { Router } from 'vue-router'

/**
 * Whether the route is in the address's fragment, as in the desktop shell, the phone app and pages opened
 * from files.
 */
export const isHashHistoryRouter = (router?: Router) => !!router?.options.history.base.includes('#')

/** Returns the route of a utility or tool. Each exists twice: open to everyone, and inside a centre's layout. */
export const utilityRoute = (name: string, center?: string | number | null) =>
  center ? { name: `Center${name}`, params: { code: String(center) } } : { name }

const SLUG = /^[\w-]{6,64}$/

/** Returns the invite slug from a bare slug or an invite address of the client; empty without one. */
export function extractInviteSlug(value: unknown): string {
  if (typeof value !== 'string') return ''
  const text = value.trim()
  if (SLUG.test(text)) return text
  try {
    let url = new URL(text, 'https://client.invalid')
    if (url.hash.startsWith('#/')) url = new URL(url.hash.slice(1), 'https://client.invalid')
    const slug =
      url.searchParams.get('invite') ||
      url.searchParams.get('slug') ||
      /^(?:\/_app)?\/invite\/([^/]+)\/?$/.exec(url.pathname)?.[1] ||
      ''
    return SLUG.test(slug) ? slug : ''
  } catch {
    return ''
  }
}
