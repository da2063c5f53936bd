/** Background of tags that have no colour. */
const TAG_FALLBACK_COLOR = '#6c757d'

/** Returns the background and a readable text colour of a tag. The text is white if the colour isn't written as #RRGGBB. */
export function tagBadgeStyle(color: string | null | undefined) {
  const background = color || TAG_FALLBACK_COLOR
  const [, ...parts] = /^#(..)(..)(..)$/.exec(/^#[\da-f]{6}$/i.test(background) ? background : '') ?? []
  const [red = 0, green = 0, blue = 0] = parts.map((part) => parseInt(part, 16))
  const isBright = (299 * red + 587 * green + 114 * blue) / 1000 > 160
  return { background, color: isBright ? '#000' : '#fff' }
}
