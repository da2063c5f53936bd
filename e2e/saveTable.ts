import { readFile } from 'node:fs/promises'
import type { Page } from '@playwright/test'
import { readTable } from '../src/utils/workbook/readTable'

/** Saves the file of the open export dialog. Returns its name and the texts of its cells. */
export async function saveTable(page: Page) {
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    page.getByRole('button', { name: '다운로드', exact: true }).click(),
  ])
  const rows = readTable(new Uint8Array(await readFile(await download.path())))!
  return { name: download.suggestedFilename(), rows: rows.map((row) => row.map((cell) => cell?.text)) }
}
