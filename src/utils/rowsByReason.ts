import { briefNames } from './briefNames'

/** Rows that an action doesn't fit, grouped by reason. */
interface RowsByReason<Row> {
  why: string
  rows: Row[]
}

/**
 * Groups the rows that an action doesn't fit. `whyNot` returns the row's state, such as "이용종료", or nothing if the action fits.
 */
export function groupByReason<Row>(
  rows: readonly Row[],
  whyNot: (row: Row) => string | false | undefined,
): RowsByReason<Row>[] {
  const found = new Map<string, Row[]>()
  for (const row of rows) {
    const why = whyNot(row)
    if (why) found.set(why, [...(found.get(why) ?? []), row])
  }
  return [...found].map(([why, those]) => ({ why, rows: those }))
}

/** Returns "이용종료 2명: 김하늘, 이바다". */
export const reasonText = <Row>(
  { why, rows }: RowsByReason<Row>,
  distinctName: (row: Row) => string,
  unit = '명',
) => `${why} ${rows.length}${unit}: ${briefNames(rows.map(distinctName), unit)}`
