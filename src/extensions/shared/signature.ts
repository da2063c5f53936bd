export interface SignaturePoint {
  x: number
  y: number
}
/** A drawn signature; its points lie within `width` by `height`. */
export interface SignatureRecord {
  width: number
  height: number
  strokes: SignaturePoint[][]
}

const PART = 100

/**
 * Splits a stroke into lines of at most 100 segments, each starting where the previous one ended, so that only the last line is
 * drawn again while a stroke grows.
 */
export function linesOf(stroke: SignaturePoint[]) {
  const lines: SignaturePoint[][] = []
  for (let start = 0; start === 0 || start < stroke.length - 1; start += PART)
    lines.push(stroke.slice(start, start + PART + 1))
  return lines
}

/** Returns a polyline's points. A single point is repeated, which shows as a dot. */
export const pathOf = (line: SignaturePoint[]) =>
  [...line, ...(line.length === 1 ? line : [])].map(({ x, y }) => `${x},${y}`).join(' ')
