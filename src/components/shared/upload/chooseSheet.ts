import { readTableSheet, type TableSheet } from '@/utils/workbook/readTableFile'
import type { PeopleSheet } from './peopleSheet'
import { likenessOf } from './readUpload'

const MOST_SHEETS = 20

/** The first sheet that holds a list of people, or comes nearest to it, and the names of those that aren't read. */
export async function chooseSheet(
  file: File,
  people: PeopleSheet,
): Promise<TableSheet & { others: string[] }> {
  const first = await readTableSheet(file)
  let chosen = { ...first, at: 0 }
  let likeness = likenessOf(first.rows ?? [], people)
  for (let at = 1; at < Math.min(first.sheets.length, MOST_SHEETS) && likeness < Infinity; at++) {
    // A damaged sheet behind a good one is none.
    const sheet = await readTableSheet(file, at).catch(() => undefined)
    const found = likenessOf(sheet?.rows ?? [], people)
    if (sheet && found > likeness) [chosen, likeness] = [{ ...sheet, at }, found]
  }
  return { ...chosen, others: first.sheets.filter((_name, at) => at !== chosen.at) }
}
