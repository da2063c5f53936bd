import { publicLink } from '@/core/publicLink'

/**
 * The address that the recipient of a form opens; empty where this device knows none. Behind "#", which no server gets to see, stands
 * about whom it is: the form itself doesn't know, and parents of two fill in the wrong one.
 */
export function buildPublicLink(path: string | undefined, webHref: string, member = '') {
  const link = publicLink(path, { pattern: /^\/forms\/[^/?#]+$/, webHref })
  return link && member ? `${link}#${encodeURIComponent(member)}` : link
}
