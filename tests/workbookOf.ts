/*
 * Writes a workbook for each sheet and merges the unzipped parts: the first supplies everything
 * shared, later ones only their worksheet XML, and both sheet lists are rewritten to match.
 */
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate'
import { writeWorkbook, type WrittenCell } from '@/utils/workbook/write'

/** Returns a workbook with several sheets. */
export function workbookOf(sheets: Record<string, WrittenCell[][]>) {
  const parts: Record<string, Uint8Array> = {}
  const names = Object.keys(sheets)
  // Counts from 1 like the file names: two sheets give `make(1) + make(2)`.
  const tags = (make: (at: number) => string) => names.map((_name, at) => make(at + 1)).join('')
  for (const [at, name] of names.entries()) {
    const one = unzipSync(writeWorkbook({ name, rows: sheets[name]! }))
    if (!at) Object.assign(parts, one)
    parts[`xl/worksheets/sheet${at + 1}.xml`] = one['xl/worksheets/sheet1.xml']!
  }
  const change = (path: string, tag: RegExp, text: string) =>
    (parts[path] = strToU8(strFromU8(parts[path]!).replace(tag, text)))
  change(
    'xl/workbook.xml',
    /<sheet .*?\/>/,
    tags((at) => `<sheet name="${names[at - 1]}" sheetId="${at}" r:id="sheet${at}"/>`),
  )
  // Each `Id` must equal an `r:id` written above, since that pair links a sheet's name to its
  // worksheet file.
  change(
    'xl/_rels/workbook.xml.rels',
    /<Relationship [^>]*worksheet"[^>]*\/>/,
    tags(
      (at) => `<Relationship Id="sheet${at}" Type="http://x/worksheet" Target="worksheets/sheet${at}.xml"/>`,
    ),
  )
  return zipSync(parts) as Uint8Array<ArrayBuffer>
}
