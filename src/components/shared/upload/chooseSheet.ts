import { readTableSheet, type SheetRow, type TableSheet } from '@/utils/workbook/readTableFile'

const MOST_SHEETS = 20

/**
 * The first sheet that holds the table that is looked for, or comes nearest to it, and the names of those that aren't read.
 * `likenessOf` is infinite for the table itself.
 */
export async function chooseSheet(
  file: File,
  likenessOf: (rows: SheetRow[]) => number,
): Promise<TableSheet & { others: string[] }> {
  const first = await readTableSheet(file)
  let chosen = { ...first, at: 0 }
  let likeness = likenessOf(first.rows ?? [])
  for (let at = 1; at < Math.min(first.sheets.length, MOST_SHEETS) && likeness < Infinity; at++) {
    // A damaged sheet behind a good one is none.
    const sheet = await readTableSheet(file, at).catch(() => undefined)
    const found = likenessOf(sheet?.rows ?? [])
    if (sheet && found > likeness) [chosen, likeness] = [{ ...sheet, at }, found]
  }
  return { ...chosen, others: first.sheets.filter((_name, at) => at !== chosen.at) }
}
