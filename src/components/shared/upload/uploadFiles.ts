import { importOnPress } from '@/core/navigation/openAnew'
import { seoulTime } from '@/utils/dates'
import { fileNamePart } from '@/utils/download'
import { sentHeader } from './columns'
import type { PeopleSheet } from './peopleSheet'
import type { UploadPreview } from './readUpload'
import type { RowEffect } from './registered'

/**
 * What the server reads: the header in the first row, the people from the second on. Whoever is known goes by the number as the
 * centre writes it: to the server "1" may be somebody else than "0001".
 */
export async function normalizedWorkbook(
  file: File,
  preview: UploadPreview,
  people: PeopleSheet,
  effects: RowEffect[],
) {
  const { writeOnPage } = await importOnPress(() => import('@/utils/workbook/write'))
  const { numberAt } = preview
  const headers = preview.columns.map((column, at) =>
    at === numberAt ? people.numberHeaders[0] : sentHeader(column),
  )
  const rows = preview.rows.map((row, index) => {
    const known = effects[index]!.changes?.number
    return row.map(({ value }, at) => (at === numberAt && known !== undefined ? String(known) : value))
  })
  const workbook = await writeOnPage({ name: people.person, rows: [headers, ...rows] })
  const name = `${file.name.replace(/\.xlsx$/i, '')}_normalized.xlsx`
  return new File([workbook], name, { type: file.type || workbook.type })
}

export async function uploadTemplate({ template }: PeopleSheet) {
  const { TEXT_CELL, writeOnPage } = await importOnPress(() => import('@/utils/workbook/write'))
  const { sheetName, columns, textHeaders, rows, width } = template
  const empty = columns.map(([header]) => (textHeaders.includes(header) ? TEXT_CELL : undefined))
  return writeOnPage({
    name: sheetName,
    rows: [columns.map(([header]) => header), columns.map(([, hint]) => hint), ...Array(rows).fill(empty)],
    widths: columns.map(() => width),
  })
}

/** One column a key, in the order in which the keys appear. */
export async function failureWorkbook(failures: Record<string, unknown>[]) {
  const { writeOnPage } = await importOnPress(() => import('@/utils/workbook/write'))
  const keys = [...new Set(failures.flatMap((failure) => Object.keys(failure)))]
  const rows = failures.map((failure) =>
    keys.map((key) => (typeof failure[key] === 'number' ? failure[key] : String(failure[key] ?? ''))),
  )
  return writeOnPage({ name: 'UploadErrors', rows: [keys, ...rows] })
}

export const failureFileName = (person: string, now = new Date()) =>
  `${fileNamePart(person)}_업로드_실패목록_${seoulTime(now).replace(/[-:]/g, '').replace('T', '_')}.xlsx`
