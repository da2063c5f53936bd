const elsewhere = /^(?:https?:\/\/(?!(?:drive|docs)\.google\.com\/)|data:|blob:|\/)/i

/**
 * The address of a Drive thumbnail for a stored photo link or a bare file id; `size` as Drive reads it, for example
 * "w80-h80". Photos kept elsewhere are shown from their own address.
 */
export function driveThumbnailUrl(link: string | null | undefined, size: string) {
  const address = link?.trim() ?? ''
  if (!address || elsewhere.test(address)) return address
  const id = /(?:\/d\/|id=)([\w-]+)/.exec(address)?.[1] ?? /^[\w-]{10,}$|[\w-]{25,}/.exec(address)?.[0]
  return id ? `https://drive.google.com/thumbnail?id=${id}&sz=${size}` : address
}

/** Returns a small thumbnail for a list's rows. `wholePhotoUrl` returns a large one. */
export const rowPhotoUrl = (link: string) => driveThumbnailUrl(link, 'w80-h80')
export const wholePhotoUrl = (link: string | null | undefined) => driveThumbnailUrl(link, 'w800-h800')
