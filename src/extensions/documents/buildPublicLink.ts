import { publicLink } from '@/core/publicLink'

/** The address that the recipient of a form opens; empty where this device knows none. */
export const buildPublicLink = (path: string | undefined, webHref: string) =>
  publicLink(path, { pattern: /^\/forms\/[^/?#]+$/, webHref })
