export interface SignaturePoint {
  x: number
  y: number
}
/** A drawn signature: its strokes in a box of `width` by `height`. */
export interface SignatureRecord {
  width: number
  height: number
  strokes: SignaturePoint[][]
}

const PART = 100

/**
 * A stroke as lines of at most a hundred steps, each beginning where the one before ended: a long stroke that grows draws only
 * its last line anew.
 */
export function linesOf(stroke: SignaturePoint[]) {
  const lines: SignaturePoint[][] = []
  for (let start = 0; start === 0 || start < stroke.length - 1; start += PART)
    lines.push(stroke.slice(start, start + PART + 1))
  return lines
}

/** A line from a point to itself shows as a dot. */
export const pathOf = (line: SignaturePoint[]) =>
  [...line, ...(line.length === 1 ? line : [])].map(({ x, y }) => `${x},${y}`).join(' ')
