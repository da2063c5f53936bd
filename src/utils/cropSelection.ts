export interface Box {
  x: number
  y: number
  width: number
  height: number
}

/** The largest selection inside the picture: all of it, or the square in its middle. */
export function wholeSelection(picture: Box, isSquare: boolean): Box {
  const side = Math.min(picture.width, picture.height)
  const width = isSquare ? side : picture.width
  const height = isSquare ? side : picture.height
  return {
    x: picture.x + (picture.width - width) / 2,
    y: picture.y + (picture.height - height) / 2,
    width,
    height,
  }
}

/** The same selection, made smaller and moved only as far as the picture under it demands. */
export function keptSelection(selection: Box, picture: Box, isSquare: boolean): Box {
  let width = Math.min(selection.width, picture.width)
  let height = Math.min(selection.height, picture.height)
  if (isSquare) width = height = Math.min(width, height)
  const clamp = (at: number, first: number, last: number) => Math.min(Math.max(at, first), last)
  return {
    x: clamp(selection.x, picture.x, picture.x + picture.width - width),
    y: clamp(selection.y, picture.y, picture.y + picture.height - height),
    width,
    height,
  }
}

/** Whether the user may drag the selection there; a pixel beyond the edge is rounding. */
export function isSelectionInside({ x, y, width, height }: Box, picture: Box) {
  return (
    width >= 1 &&
    height >= 1 &&
    x >= picture.x - 1 &&
    y >= picture.y - 1 &&
    x + width <= picture.x + picture.width + 1 &&
    y + height <= picture.y + picture.height + 1
  )
}
