/** Returns the page numbers to show around the current page, at most `width` of them. */
export function pageWindow(page: number, pages: number, width: number) {
  const first = Math.max(1, Math.min(page - Math.floor(width / 2), pages - width + 1))
  return Array.from({ length: Math.min(width, pages) }, (_, at) => first + at)
}
