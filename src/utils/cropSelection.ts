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

const clamp = (at: number, first: number, last: number) => Math.min(Math.max(at, first), last)

/** Returns the selection, made smaller and moved only as far as needed to stay inside the picture. */
export function keptSelection(selection: Box, picture: Box, isSquare: boolean): Box {
  let width = Math.min(selection.width, picture.width)
  let height = Math.min(selection.height, picture.height)
  if (isSquare) width = height = Math.min(width, height)
  return {
    x: clamp(selection.x, picture.x, picture.x + picture.width - width),
    y: clamp(selection.y, picture.y, picture.y + picture.height - height),
    width,
    height,
  }
}

/** Returns a dragged selection, limited to the picture. Edges that weren't dragged stay where they are. */
export function reachedSelection(wanted: Box, present: Box, picture: Box, keepsRatio: boolean): Box {
  const across = reach([wanted.x, wanted.width], [present.x, present.width], [picture.x, picture.width])
  const down = reach([wanted.y, wanted.height], [present.y, present.height], [picture.y, picture.height])
  const least = Math.min(across.share, down.share)
  const width = wanted.width * (keepsRatio ? least : across.share)
  const height = wanted.height * (keepsRatio ? least : down.share)
  return { x: across.startOf(width), y: down.startOf(height), width, height }
}

/** Returns how much of the wanted length fits along one axis, and where it starts. Each argument is a start and a length. */
function reach(wanted: [number, number], present: [number, number], picture: [number, number]) {
  const end = ([start, length]: [number, number]) => start + length
  const isSame = (one: number, other: number) => Math.abs(one - other) < 0.01
  const share = (room: number) => Math.min(1, room / wanted[1])
  if (isSame(wanted[0], present[0]))
    return { share: share(end(picture) - present[0]), startOf: () => present[0] }
  if (isSame(end(wanted), end(present)))
    return { share: share(end(present) - picture[0]), startOf: (length: number) => end(present) - length }
  return {
    share: share(picture[1]),
    startOf: (length: number) =>
      clamp(wanted[0] + (wanted[1] - length) / 2, picture[0], end(picture) - length),
  }
}
