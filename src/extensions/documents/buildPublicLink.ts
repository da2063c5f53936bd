import { publicLink } from '@/core/publicLink'

/**
 * Returns the link for the recipient of a form, or an empty text if no public address is known. The member's
 * name is added after `#`, which browsers don't send to a server: the form itself doesn't name the member,
 * and parents of two children might fill in the wrong one.
 */
export function buildPublicLink(path: string | undefined, webHref: string, member = '') {
  const link = publicLink(path, { pattern: /^\/forms\/[^/?#]+$/, webHref })
  return link && member ? `${link}#${encodeURIComponent(member)}` : link
}
