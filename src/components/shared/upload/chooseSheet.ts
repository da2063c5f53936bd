import { readTableSheet, type SheetRow, type TableSheet } from '@/utils/workbook/readTableFile'

const MOST_SHEETS = 20

/**
 * Returns the first sheet that contains the expected table, or the most similar one, and the names of the other
 * sheets. `likenessOf` returns `Infinity` for the table itself.
 */
export async function chooseSheet(
  file: File,
  likenessOf: (rows: SheetRow[]) => number,
): Promise<TableSheet & { others: string[] }> {
  const first = await readTableSheet(file)
  let chosen = { ...first, at: 0 }
  let likeness = likenessOf(first.rows ?? [])
  for (let at = 1; at < Math.min(first.sheets.length, MOST_SHEETS) && likeness < Infinity; at++) {
    // Ignore a damaged sheet after a readable one.
    const sheet = await readTableSheet(file, at).catch(() => undefined)
    const found = likenessOf(sheet?.rows ?? [])
    if (sheet && found > likeness) [chosen, likeness] = [{ ...sheet, at }, found]
  }
  return { ...chosen, others: first.sheets.filter((_name, at) => at !== chosen.at) }
}
